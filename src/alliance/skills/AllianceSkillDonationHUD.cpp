#include "alliance/skills/AllianceSkillDonationHUD.h"

#include <algorithm>
#include <charconv>

#include "alliance/AlliancePopups.h"
#include "definitions/Icons.h"
#include "economy/Purchases.h"
#include "player/model/ProfileManager.h"
#include "ui/popups/RequirmentChecker.h"

namespace ruvo {

namespace {

/// A whole number with blanks around it and a sign, as players may type it.
std::optional<int64_t> ParseCoins(std::string_view text) {
    constexpr std::string_view blanks = " \t\n\r";
    const std::size_t start = text.find_first_not_of(blanks);
    if (start == text.npos) return std::nullopt;
    text = text.substr(start, text.find_last_not_of(blanks) + 1 - start);
    if (text.size() > 1 && text.front() == '+' && text[1] != '-') text.remove_prefix(1);
    int64_t coins = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), coins);
    const bool isNumber = error == std::errc() && end == text.data() + text.size();
    return isNumber ? std::optional(coins) : std::nullopt;
}

}  // namespace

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
    const auto coins = ParseCoins(inputDonation->GetText());
    if (coins && *coins > mostCoins) inputDonation->SetText(std::to_string(mostCoins));
}

void AllianceSkillDonationHUD::OnClickConfirm() {
    const auto typed = ParseCoins(inputDonation->GetText());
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
