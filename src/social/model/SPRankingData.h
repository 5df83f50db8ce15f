#pragma once

#include "definitions/def/Social.h"
#include "player/model/PublicProfile.h"

namespace ruvo {

/// A player's entry in a monthly contest ranking.
struct SPRankingData {
    PublicProfile info;
    int32_t rank = 0, value = 0;
};

/// The player's own result in a monthly contest.
struct SPRankingHistoryData {
    int32_t scheduleid = 0;
    Def::SPRankingStatus status{};
    int32_t rank = 0, value = 0;
};

}  // namespace ruvo
