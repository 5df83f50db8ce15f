#pragma once

#include "core/Sorting.h"
#include "definitions/rows/Creatures.h"
#include "economy/model/Auction.h"

namespace ruvo {

inline Def::Nature OfferedNature(const AuctionSeller& offer) {
    return offer.snapshot->RuvoData().nature;
}

/// Orders the market's offers by the natures of their creatures, which no option of the game asks
/// for.
using AuctionSellerSortingRuleNature = KeySortingRule<AuctionSeller, &OfferedNature>;

}  // namespace ruvo
