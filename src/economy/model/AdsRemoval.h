#pragma once

#include <string>

#include "base/Event.h"

namespace ruvo {

class Player;
struct ShopData;

/// Whether the player has bought an offer that removes the adverts. No message tells it, so this
/// device remembers it for each account. Exists once.
class AdsRemoval {
public:
    AdsRemoval();

    bool IsBought() const;
    /// The player has sent for an offer of the shop.
    void Await(const ShopData& offer, int32_t count);
    /// The server has sold it.
    void OnSold();

private:
    void Follow(const Player& player);
    void Remember(const std::string& changed);

    std::string key;
    /// Empty without such an offer. Until the server has answered, the currency and what is left of
    /// it after the purchase.
    std::string state;
    Subscription signedIn;
};

}  // namespace ruvo
