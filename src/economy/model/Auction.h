#pragma once

#include "base/DateTime.h"
#include "creatures/model/RuvoSnapshot.h"

/// Market listing types. Prices are in coins.
namespace ruvo {

/// One of the player's own market listings, as exchanged with the server.
struct AuctionItem {
    /// The creature's UID.
    std::string itemId;
    int32_t price = 0;
};

/// Another player's market listing.
struct AuctionSeller {
    std::shared_ptr<RuvoSnapshot> snapshot;
    int32_t price = 0;
    /// When the listing expires.
    DateTime timeStamp;
};

/// One of the player's own market listings. Despite the name, it doesn't represent a buyer.
struct AuctionBuyer {
    std::shared_ptr<Ruvo> ruvo;
    int32_t price = 0;
};

}  // namespace ruvo
