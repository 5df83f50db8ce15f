#pragma once

#include "base/DateTime.h"
#include "creatures/model/RuvoSnapshot.h"

/// Market offers. Prices are in coins.
namespace ruvo {

/// One of the player's own offers, as exchanged with the server.
struct AuctionItem {
    /// The creature's UID.
    std::string itemId;
    int32_t price = 0;
};

/// An offer by another player.
struct AuctionSeller {
    std::shared_ptr<RuvoSnapshot> snapshot;
    int32_t price = 0;
    /// When the offer ends.
    DateTime timeStamp;
};

/// One of the player's own offers, with its creature.
struct AuctionBuyer {
    std::shared_ptr<Ruvo> ruvo;
    int32_t price = 0;
};

}  // namespace ruvo
