#pragma once

#include <map>
#include <vector>

#include "definitions/def/Battles.h"

namespace ruvo {

struct MPConditionalDungeonData;
struct MPDungeonFormat;

/// An event group available to the player, with its bonus and open chapters.
struct ConditionalDungeonData {
    int32_t eventId = 0;
    /// The drop rate of the event's egg, from 0 to 1. For challenge events, the attribute bonus for
    /// boosted species instead.
    float droprate = 0;
    std::vector<int32_t> openChapterIdList, onceClearedChapterID;
};

/// Stores the player's result in each dungeon level as a `Def::RewardMask`.
class CompleteDungeonMgr {
public:
    /// Adds the completed levels sent by the server at login.
    void SetCompleteDungeon(const std::vector<MPDungeonFormat>& completedDungeons);
    /// Adds or updates the given event groups.
    void UpdateConditionalDungeonData(const std::vector<MPConditionalDungeonData>& groups);

    /// Records a victory. Previously earned stars are kept.
    void AddResult(int32_t dungeonId, int32_t bitmask);
    bool Contain(Def::DungeonType type, int32_t dungeonId) const;
    /// Returns the level's `Def::RewardMask`, or 0 if the player hasn't completed the level.
    int32_t GetResult(Def::DungeonType type, int32_t dungeonId) const;
    /// Returns the highest ID of a completed level in a chapter, or 0 if none. Always returns 0 for
    /// types other than `kDungeonStory`, because their levels have no fixed order.
    int32_t LastDungeonId(Def::DungeonType type, int32_t chapter) const;
    /// Returns the number of completed levels in a story or event chapter.
    int32_t CountDungeonMissionComplete(int32_t chapter) const;

    /// Returns the event group, or null if it isn't available to the player.
    const ConditionalDungeonData* GetUnlockEventData(int32_t eventId) const;
    bool ContainEvent(int32_t eventId) const { return GetUnlockEventData(eventId) != nullptr; }
    bool IsEventChapterOpen(int32_t eventId, int32_t chapter) const;
    /// Returns true if the player has completed the chapter at least once.
    bool WasEventChapterCompleted(int32_t eventId, int32_t chapter) const;

private:
    using Results = std::map<int32_t, int32_t>;

    const Results* FindResults(Def::DungeonType type) const;
    void AddStoryResult(int32_t dungeonId, int32_t bitmask);

    Results storyResults, otherResults;
    /// The highest completed level ID in each chapter, keyed by chapter ID.
    std::map<int32_t, int32_t> lastCompletedLevelIds;
    std::map<int32_t, ConditionalDungeonData> unlockedEvent;
};

}  // namespace ruvo
