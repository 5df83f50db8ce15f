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

constexpr std::string_view purchasedState = "bought";

std::string FormatPendingState(const Player& player, Def::CurrencyType currency, int64_t cost) {
    const int32_t balance = currency == Def::CurrencyType::Gem ? player.Gems() : player.Money();
    return Format("{0} {1}", static_cast<int32_t>(currency), balance - cost);
}

}  // namespace

AdsRemoval::AdsRemoval() {
    auto& profiles = Service<ProfileManager>();
    signInSubscription = profiles.OnSignedIn.Subscribe(
        [this](const Player& player, const NetProfile&) { LoadState(player); });
    if (profiles.IsSignedIn()) LoadState(profiles.Me());
}

void AdsRemoval::LoadState(const Player& player) {
    // Stored in the `SecretStore`, since players have paid for it.
    storageKey = "adverts-" + player.UniqueIdentitifer();
    state = Service<host::SecretStore>().Get(storageKey).value_or("");
    if (state.empty() || IsPurchased()) return;
    // The connection was lost while a purchase was pending. The balance shows whether it succeeded.
    using enum Def::CurrencyType;
    const bool isPaid = state == FormatPendingState(player, Gem, 0) ||
                        state == FormatPendingState(player, Coins, 0);
    SaveState(isPaid ? std::string(purchasedState) : "");
}

bool AdsRemoval::IsPurchased() const {
    return state == purchasedState;
}

void AdsRemoval::OnPurchaseRequested(const ShopData& offer, int32_t count) {
    if (IsPurchased()) return;
    const int64_t cost = int64_t{Truncate(offer.cost)} * count;
    SaveState(offer.removeAds ? FormatPendingState(Me(), offer.costType, cost) : "");
}

void AdsRemoval::OnPurchaseConfirmed() {
    if (!state.empty()) SaveState(std::string(purchasedState));
}

void AdsRemoval::SaveState(const std::string& changed) {
    state = changed;
    try {
        auto& secrets = Service<host::SecretStore>();
        state.empty() ? secrets.Remove(storageKey) : secrets.Set(storageKey, state);
    } catch (const std::exception& error) {
        Log::Exception("Can't save the purchase that removes adverts", error);
    }
}

}  // namespace ruvo
