#include "alliance/skills/AllianceSkillDonationHUD.h"

#include <algorithm>

#include "alliance/AlliancePopups.h"
#include "base/Text.h"
#include "definitions/Icons.h"
#include "economy/Purchases.h"
#include "player/model/ProfileManager.h"
#include "ui/popups/RequirmentChecker.h"

namespace ruvo {

void AllianceSkillDonationHUD::OnCreated() {
    HUD::OnCreated();
    imgCurrency->SetSprite(Def::GetCurrencyIcon(Def::CurrencyType::Coins));
    Listen(btnConfirm->Clicked, [this] { OnClickConfirm(); });
    Listen(inputDonation->ValueChanged, [this](const std::string&) { ClampInput(); });
}

void AllianceSkillDonationHUD::Show() {
    MembershipBoundPopup::Show();
    inputDonation->Focus();
}

void AllianceSkillDonationHUD::ClampInput() {
    const auto coins = ParseInteger(inputDonation->GetText());
    if (coins && *coins > maxCoins) inputDonation->SetText(std::to_string(maxCoins));
}

void AllianceSkillDonationHUD::OnClickConfirm() {
    const auto enteredAmount = ParseInteger(inputDonation->GetText());
    if (!enteredAmount) return ShowAllianceMessage(AlliancePopupText("donate/invalidInput"));
    const auto coins = static_cast<int32_t>(std::clamp<int64_t>(*enteredAmount, 0, maxCoins));
    const int32_t money = Me().Money();
    // Skips the range check if the player has no coins, since the valid range would be empty.
    const bool isValidAmount =
        money == 0 ||
        RequirmentChecker::Check(coins, RequirmentCheckerSetting::REQ_VALUE, 1, money);
    if (!isValidAmount || !Def::CanPay(Def::CurrencyType::Coins, coins)) return;
    if (coins >= 1) OnConfirm(coins);
    Dismiss();
}

}  // namespace ruvo
