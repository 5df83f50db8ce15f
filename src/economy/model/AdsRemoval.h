#pragma once

#include <string>

#include "base/Event.h"

namespace ruvo {

class Player;
struct ShopData;

/// A singleton that tracks whether the player has paid to remove ads. The purchase is saved on the
/// device, because the server doesn't report it.
class AdsRemoval {
public:
    AdsRemoval();

    bool IsBought() const;
    /// Called when the player has requested a purchase.
    void OnPurchaseRequested(const ShopData& offer, int32_t count);
    /// Called when the server has confirmed the purchase.
    void OnPurchaseConfirmed();

private:
    void LoadState(const Player& player);
    void SaveState(const std::string& changed);

    std::string key;
    /// The purchase state, or an empty string if there is no purchase. While a purchase is pending,
    /// contains the currency and the expected balance.
    std::string state;
    Subscription signInSubscription;
};

}  // namespace ruvo
