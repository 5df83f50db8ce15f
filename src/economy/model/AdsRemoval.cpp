#include "economy/model/AdsRemoval.h"

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Services.h"
#include "base/Text.h"
#include "definitions/rows/Items.h"
#include "host/device/SecretStore.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

namespace {

constexpr std::string_view boughtState = "bought";

std::string StateAfter(const Player& player, Def::CurrencyType currency, int64_t cost) {
    const int32_t balance = currency == Def::CurrencyType::Gem ? player.Gems() : player.Money();
    return Format("{0} {1}", static_cast<int32_t>(currency), balance - cost);
}

}  // namespace

AdsRemoval::AdsRemoval() {
    auto& profiles = Service<ProfileManager>();
    signedIn = profiles.OnSignedIn.Subscribe(
        [this](const Player& player, const NetProfile&) { Follow(player); });
    if (profiles.IsSignedIn()) Follow(profiles.Me());
}

void AdsRemoval::Follow(const Player& player) {
    // It is paid for, and so it is kept with the secrets.
    key = "adverts-" + player.UniqueIdentitifer();
    state = Service<host::SecretStore>().Get(key).value_or("");
    if (state.empty() || IsBought()) return;
    // The connection has ended before the answer. Now the balance tells what has become of it.
    using enum Def::CurrencyType;
    const bool isPaid =
        state == StateAfter(player, Gem, 0) || state == StateAfter(player, Coins, 0);
    Remember(isPaid ? std::string(boughtState) : "");
}

bool AdsRemoval::IsBought() const {
    return state == boughtState;
}

void AdsRemoval::Await(const ShopData& offer, int32_t count) {
    if (IsBought()) return;
    const int64_t cost = int64_t{Truncate(offer.cost)} * count;
    Remember(offer.removeAds ? StateAfter(Me(), offer.costType, cost) : "");
}

void AdsRemoval::OnSold() {
    if (!state.empty()) Remember(std::string(boughtState));
}

void AdsRemoval::Remember(const std::string& changed) {
    state = changed;
    try {
        auto& secrets = Service<host::SecretStore>();
        state.empty() ? secrets.Remove(key) : secrets.Set(key, state);
    } catch (const std::exception& error) {
        Log::Exception("What was bought against adverts cannot be remembered", error);
    }
}

}  // namespace ruvo
