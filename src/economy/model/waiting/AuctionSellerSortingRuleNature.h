#pragma once

#include "core/Sorting.h"
#include "definitions/rows/Creatures.h"
#include "economy/model/Auction.h"

namespace ruvo {

inline Def::Nature OfferedNature(const AuctionSeller& offer) {
    return offer.snapshot->RuvoData().nature;
}

/// Sorts market offers by the creature's nature. No sorting option uses this rule yet.
using AuctionSellerSortingRuleNature = KeySortingRule<AuctionSeller, &OfferedNature>;

}  // namespace ruvo
