#pragma once

#include <map>
#include <vector>

#include "definitions/def/Battles.h"

namespace ruvo {

struct MPConditionalDungeonData;
struct MPDungeonFormat;

/// The state of an event group that is available to the player.
struct ConditionalDungeonData {
    int32_t eventId = 0;
    /// The drop rate of the event's egg or, in a challenge, the bonus for favoured creatures. From
    /// 0 to 1.
    float droprate = 0;
    std::vector<int32_t> openChapterIdList, onceClearedChapterID;
};

/// The player's dungeon results, stored as a `Def::RewardMask` for each level.
class CompleteDungeonMgr {
public:
    /// Adds the results that the server sends at login.
    void SetCompleteDungeon(const std::vector<MPDungeonFormat>& completed);
    /// Adds or updates the given event groups. Other groups are unchanged.
    void UpdateConditionalDungeonData(const std::vector<MPConditionalDungeonData>& groups);

    /// Records a victory. Previously earned stars are kept.
    void AddResult(int32_t dungeonId, int32_t bitmask);
    bool Contain(Def::DungeonType type, int32_t dungeonId) const;
    /// Returns the level's result, or 0 if there is none.
    int32_t GetResult(Def::DungeonType type, int32_t dungeonId) const;
    /// Returns the ID of the last completed level in a story chapter, or 0 if there is none. Always
    /// returns 0 for other dungeon types, because their levels have no fixed order.
    int32_t LastDungeonId(Def::DungeonType type, int32_t chapter) const;
    /// Returns the number of completed levels in a story chapter.
    int32_t CountDungeonMissionComplete(int32_t chapter) const;

    /// Returns null if the event group isn't available.
    const ConditionalDungeonData* GetUnlockEventData(int32_t eventId) const;
    bool ContainEvent(int32_t eventId) const { return GetUnlockEventData(eventId) != nullptr; }
    bool IsEventChapterOpen(int32_t eventId, int32_t chapter) const;
    /// Returns whether the player has completed the chapter at least once.
    bool WasEventChapterCompleted(int32_t eventId, int32_t chapter) const;

private:
    using Results = std::map<int32_t, int32_t>;

    const Results* FindResults(Def::DungeonType type) const;
    void AddStoryResult(int32_t dungeonId, int32_t bitmask);

    Results storyResults, otherResults;
    /// The highest ID of a completed level, keyed by chapter.
    std::map<int32_t, int32_t> lastCompletedLevels;
    std::map<int32_t, ConditionalDungeonData> unlockedEvent;
};

}  // namespace ruvo
