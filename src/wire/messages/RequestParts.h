#pragma once

#include "wire/WireTypes.h"

/// Types shared by requests and the rest of the game.
namespace ruvo {

/// A battle's outcome for the player. Draws are reported as `Lose`.
enum class NetFinishStatus : int32_t { Retire = 0, Lose = 1, Draw = 2, Win = 3 };

/// A command entered by the player, and its timestamp.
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
    /// The range of accepted values. For natures, `min` is a bit mask and `max` is 0.
    int32_t min = 0, max = 0;

    static constexpr auto fields = Fields(Field("type", &AuctionFilterCondition::type),
                                          Field("min", &AuctionFilterCondition::min),
                                          Field("max", &AuctionFilterCondition::max));
};

}  // namespace ruvo
