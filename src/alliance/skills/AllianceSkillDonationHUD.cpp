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
    Listen(inputDonation->ValueChanged, [this](const std::string&) { LimitInput(); });
}

void AllianceSkillDonationHUD::Show() {
    MembersPopup::Show();
    inputDonation->Focus();
}

void AllianceSkillDonationHUD::LimitInput() {
    const auto coins = ReadWholeNumber(inputDonation->GetText());
    if (coins && *coins > mostCoins) inputDonation->SetText(std::to_string(mostCoins));
}

void AllianceSkillDonationHUD::OnClickConfirm() {
    const auto typed = ReadWholeNumber(inputDonation->GetText());
    if (!typed) return TellAlliance(AllianceText("donate/invalidInput"));
    const auto coins = static_cast<int32_t>(std::clamp<int64_t>(*typed, 0, mostCoins));
    const int32_t money = Me().Money();
    // Without a coin there is nothing between the bounds.
    const bool fits = money == 0 || RequirmentChecker::Check(
                                        coins, RequirmentCheckerSetting::REQ_VALUE, 1, money);
    if (!fits || !Def::CanPay(Def::CurrencyType::Coins, coins)) return;
    if (coins >= 1) OnConfirm(coins);
    Dismiss();
}

}  // namespace ruvo
