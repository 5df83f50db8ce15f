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
    // Lets clicks pass through the icon to the button below.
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
    // Only the player's own creatures can be released early.
    btnJail->SetInteractable(mode == Revenge);
    // Leaves room for the captive next to the name.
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
    releaseTime.reset();
    if (captor) {
        releaseTime = captor->Kidnappedendtime();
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
    if (!releaseTime) return;
    txtTimeRemain->SetText(
        Format(LanguageMgr::getText("pvp/rescue/timeRemain"), Def::GetTimeRemain(*releaseTime)));
}

void PVPBattlePairGridViewItem::SetPlayerInfo(const PublicProfile* player) {
    constexpr std::string_view unknown = "???";
    const std::string title = player ? player->GetPlayerTitleString() : std::string(unknown);
    txtPlayerName->SetText(player ? std::string_view(player->Alias()) : unknown);
    txtTrophies->SetText(player ? LanguageMgr::GetNumberString(player->Trophies())
                                : std::string(unknown));
    // The server doesn't send these players' alliances.
    txtGuildName->SetText(unknown);
    txtPlayerTitle->SetText(title);
    rectPlayerTitle->SetActive(!title.empty());
}

}  // namespace ruvo
