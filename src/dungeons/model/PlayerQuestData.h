#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "definitions/Quests.h"

namespace ruvo {

/// How far the player is with a quest.
struct PlayerQuestData {
    /// Of its row in the static data.
    int32_t id = 0;
    /// 0 for a daily quest, else the event group.
    int32_t catagroy = 0;
    int32_t type = 0, current = 0;
    QuestState state{};
    DateTime endTime;
};

}  // namespace ruvo
