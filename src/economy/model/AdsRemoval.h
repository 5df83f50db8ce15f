#pragma once

#include <string>

#include "base/Event.h"

namespace ruvo {

class Player;
struct ShopData;

/// Singleton that tracks whether the player has paid to remove ads. The purchase is saved on the
/// device, because the server doesn't report it.
class AdsRemoval {
public:
    AdsRemoval();

    bool IsPurchased() const;
    /// Stores the purchase as pending if the offer removes ads. Otherwise, discards any pending
    /// purchase.
    void OnPurchaseRequested(const ShopData& offer, int32_t count);
    /// Completes the pending purchase that removes ads, if any.
    void OnPurchaseConfirmed();

private:
    void LoadState(const Player& player);
    void SaveState(const std::string& changed);

    std::string storageKey;
    /// Empty if the player hasn't paid to remove ads, or "bought" if they have. While a purchase is
    /// pending, contains the currency and the expected balance after the purchase.
    std::string state;
    Subscription signInSubscription;
};

}  // namespace ruvo
