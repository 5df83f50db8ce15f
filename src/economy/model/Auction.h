#pragma once

#include "base/DateTime.h"
#include "creatures/model/RuvoSnapshot.h"

/// What stands on the market. Prices are coins.
namespace ruvo {

/// An offer of the player's own, as the login tells it.
struct AuctionItem {
    /// The creature's.
    std::string itemId;
    int32_t price = 0;
};

/// An offer of somebody else.
struct AuctionSeller {
    std::shared_ptr<RuvoSnapshot> snapshot;
    int32_t price = 0;
    /// When it ends.
    DateTime timeStamp;
};

/// An offer of the player's own.
struct AuctionBuyer {
    std::shared_ptr<Ruvo> ruvo;
    int32_t price = 0;
};

}  // namespace ruvo
