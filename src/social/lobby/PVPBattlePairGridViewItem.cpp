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
    jailIcon = &Def::CreateGameCharacterGridViewItemCell(*jailAnchor);
    // Lets clicks pass through the icon to the button below.
    jailIcon->ActiveRaycasts(false);
    trophyIcon->SetSprite(Service<CCSpriteController>().getSpriteByName("UI_PVP_Icon_Cups"));
    Listen(battleButton->Clicked, [this] {
        if (onClickBtn) onClickBtn(GetIndex());
    });
    Listen(btnJail->Clicked, [this] {
        if (onClickJail) onClickJail(GetIndex());
    });
}

void PVPBattlePairGridViewItem::setContent(const PublicProfile& player, DisplayMode mode,
                                           bool isButtonVisible) {
    using enum DisplayMode;
    const auto* const captor = dynamic_cast<const RescueProfile*>(&player);
    battleButton->GetNode().SetActive(isButtonVisible);
    powerText->GetNode().SetActive(false);
    SetPlayerInfo(mode == Unknown ? nullptr : &player);
    rectPrison->SetActive(captor != nullptr);
    // Only the player's own creatures can be released early.
    btnJail->SetInteractable(mode == Revenge);
    // Leaves room for the captive next to the name.
    constexpr float defaultMargin = 20, captiveMargin = 144;
    playerNameRect->SetOffsets(
        playerNameRect->OffsetMin(),
        {captor ? -captiveMargin : -defaultMargin, playerNameRect->OffsetMax().y});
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
        UpdateRemainingTime();
        jailIcon->SetJailRuvo(captor->KidnappedPetId());
    }
    invasionIcon->SetActive(captor != nullptr);
    constexpr float marginWithIcon = 48, marginWithoutIcon = 14;
    auto& label = *host::RectTransform::Of(&txtBtnLabel->GetNode());
    label.SetOffsets({captor ? marginWithIcon : marginWithoutIcon, label.OffsetMin().y},
                     label.OffsetMax());
    txtBtnLabel->SetTextKey(mode == Revenge ? "pvp/revenge"
                            : mode == Help  ? "pvp/help"
                                            : "pvp/search/pair");
}

void PVPBattlePairGridViewItem::ShowTeamPower(int32_t power) {
    powerText->SetText(Def::GetTeamPowerText(power));
    powerText->GetNode().SetActive(true);
}

void PVPBattlePairGridViewItem::UpdateRemainingTime() {
    if (!releaseTime) return;
    txtTimeRemain->SetText(
        Format(LanguageMgr::getText("pvp/rescue/timeRemain"), Def::GetTimeRemain(*releaseTime)));
}

void PVPBattlePairGridViewItem::SetPlayerInfo(const PublicProfile* player) {
    constexpr std::string_view unknownText = "???";
    const std::string title = player ? player->GetPlayerTitleString() : std::string(unknownText);
    txtPlayerName->SetText(player ? std::string_view(player->Alias()) : unknownText);
    txtTrophies->SetText(player ? LanguageMgr::GetNumberString(player->Trophies())
                                : std::string(unknownText));
    // Public profiles don't contain the player's alliance.
    txtGuildName->SetText(unknownText);
    txtPlayerTitle->SetText(title);
    rectPlayerTitle->SetActive(!title.empty());
}

}  // namespace ruvo
