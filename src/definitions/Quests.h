#pragma once

#include <cstdint>

namespace ruvo {

/// The state of a quest. The values are part of the network protocol.
enum class QuestState : int32_t {
    kExpired = 0,
    kPending = 1,
    /// Completed, but the reward is still unclaimed.
    kClear = 2,
    kRewarded = 3
};

/// The type of goal that completes a quest. The values are part of the network protocol.
enum class QuestType : int32_t {
    completeDungeon = 0,
    gain3Star = 1,
    killNumEnemy = 2,
    enterPVP = 3,
    couple = 4,
    sumCompleteDungeon = 5,
    sumGain3Star = 6,
    sumLevelUp = 7,
    sumKillEnemy = 8,
    comboCount = 9,
    completeEvent = 10
};

}  // namespace ruvo
