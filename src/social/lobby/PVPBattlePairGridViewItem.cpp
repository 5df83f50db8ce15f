#include "social/lobby/PVPBattlePairGridViewItem.h"

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Names.h"
#include "definitions/TimeTexts.h"
#include "social/model/RescueProfile.h"

namespace ruvo {

void PVPBattlePairGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    ruvoIcon = &Def::CreateGameCharacterGridViewItemCell(*playerIcon);
    jailIcon = &Def::CreateGameCharacterGridViewItemCell(*jailLocator);
    // Its button is the object that it lies on.
    jailIcon->ActiveRaycasts(false);
    imgTrophies->SetSprite(Service<CCSpriteController>().getSpriteByName("UI_PVP_Icon_Cups"));
    Listen(btn->Clicked, [this] {
        if (onClickBtn) onClickBtn(idx());
    });
    Listen(btnJail->Clicked, [this] {
        if (onClickJail) onClickJail(idx());
    });
}

void PVPBattlePairGridViewItem::setContent(const PublicProfile& player, DisplayMode mode,
                                           bool showBtn) {
    using enum DisplayMode;
    const auto* const captor = dynamic_cast<const RescueProfile*>(&player);
    btn->GetNode().SetActive(showBtn);
    txtPower->GetNode().SetActive(false);
    SetPlayerInfo(mode == Unknown ? nullptr : &player);
    rectPrison->SetActive(captor != nullptr);
    // Only one's own creature can be bought free.
    btnJail->SetInteractable(mode == Revenge);
    // Beside a captive there is less room for the name.
    constexpr float edge = 20, besideCaptive = 144;
    rectPlayerName->SetOffsets(rectPlayerName->OffsetMin(),
                               {captor ? -besideCaptive : -edge, rectPlayerName->OffsetMax().y});
    rectHelpName->SetActive(mode == Help);
    if (mode == Unknown) {
        ruvoIcon->setData(nullptr, Def::SortingOptions::Level, false);
        ruvoIcon->SetUnknownSelectedRuvo(true);
    } else {
        ruvoIcon->setRuvoStaticData(player.DefaultPetID());
    }
    endOfCapture.reset();
    if (captor) {
        endOfCapture = captor->Kidnappedendtime();
        ShowTimeLeft();
        jailIcon->SetJailRuvo(captor->KidnappedPetId());
    }
    iconInvasion->SetActive(captor != nullptr);
    constexpr float beside = 48, alone = 14;
    auto& label = *host::RectTransform::Of(&txtBtnLabel->GetNode());
    label.SetOffsets({captor ? beside : alone, label.OffsetMin().y}, label.OffsetMax());
    txtBtnLabel->SetLangKey(mode == Revenge ? "pvp/revenge"
                            : mode == Help  ? "pvp/help"
                                            : "pvp/search/pair");
}

void PVPBattlePairGridViewItem::ShowTeamPower(int32_t power) {
    txtPower->SetText(Def::GetTeamPowerText(power));
    txtPower->GetNode().SetActive(true);
}

void PVPBattlePairGridViewItem::ShowTimeLeft() {
    if (!endOfCapture) return;
    txtTimeRemain->SetText(
        Format(LanguageMgr::getText("pvp/rescue/timeRemain"), Def::GetTimeRemain(*endOfCapture)));
}

void PVPBattlePairGridViewItem::SetPlayerInfo(const PublicProfile* player) {
    constexpr std::string_view unknown = "???";
    const std::string title = player ? player->GetPlayerTitleString() : std::string(unknown);
    txtPlayerName->SetText(player ? std::string_view(player->Alias()) : unknown);
    txtTrophies->SetText(player ? LanguageMgr::GetNumberString(player->Trophies())
                                : std::string(unknown));
    // Nobody tells the alliance of those who are listed here.
    txtGuildName->SetText(unknown);
    txtPlayerTitle->SetText(title);
    rectPlayerTitle->SetActive(!title.empty());
}

}  // namespace ruvo
