#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "definitions/Quests.h"

namespace ruvo {

/// The player's progress on a quest.
struct PlayerQuestData {
    /// The quest's ID in the static data.
    int32_t id = 0;
    /// The ID of the event group, or 0 for a daily quest.
    int32_t catagroy = 0;
    int32_t type = 0, current = 0;
    QuestState state{};
    DateTime endTime;
};

}  // namespace ruvo
