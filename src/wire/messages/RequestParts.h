#pragma once

#include "wire/WireTypes.h"

/// What requests are made of and the rest of the game uses, too. It gets along without their
/// numbers.
namespace ruvo {

/// How a battle ended for the player. A draw is reported as lost.
enum class NetFinishStatus : int32_t { Retire = 0, Lose = 1, Draw = 2, Win = 3 };

/// A command that the player entered, and when.
struct ComboInput {
    int32_t value = 0;
    float timestamp = 0;

    static constexpr auto fields =
        Fields(Field("cmdid", &ComboInput::value), Field("time", &ComboInput::timestamp));
};

enum class AuctionFilterType : int32_t {
    kAuctionFilterNone = -1,
    kAuctionFilterUnknown = 0,
    kAuctionFilterPetID = 1,
    kAuctionFilterPetHPRange = 2,
    kAuctionFilterPetATKRange = 3,
    kAuctionFilterPetDEFRange = 4,
    kAuctionFilterPetAPRange = 5,
    kAuctionFilterPetMRRange = 6,
    kAuctionFilterPetNature = 7
};

struct AuctionFilterCondition {
    AuctionFilterType type{};
    /// For natures the first is the set of them, and the second stays 0.
    int32_t min = 0, max = 0;

    static constexpr auto fields = Fields(Field("type", &AuctionFilterCondition::type),
                                          Field("min", &AuctionFilterCondition::min),
                                          Field("max", &AuctionFilterCondition::max));
};

}  // namespace ruvo
