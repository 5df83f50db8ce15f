#pragma once

#include "core/Sorting.h"
#include "definitions/rows/Creatures.h"
#include "economy/model/Auction.h"

namespace ruvo {

inline Def::Nature GetOfferNature(const AuctionSeller& offer) {
    return offer.snapshot->RuvoData().nature;
}

/// Sorts market listings by the creature's nature. Not yet used by any sort option.
using AuctionSellerSortingRuleNature = KeySortingRule<AuctionSeller, &GetOfferNature>;

}  // namespace ruvo
