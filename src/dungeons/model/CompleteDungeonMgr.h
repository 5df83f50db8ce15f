#pragma once

#include <map>
#include <vector>

#include "definitions/def/Battles.h"

namespace ruvo {

struct MPConditionalDungeonData;
struct MPDungeonFormat;

/// An event group that is open to the player.
struct ConditionalDungeonData {
    int32_t eventId = 0;
    /// A part of 1.
    float droprate = 0;
    std::vector<int32_t> openChapterIdList, onceClearedChapterID;
};

/// How far the player is in the dungeons. The result of each is a `Def::RewardMask`.
class CompleteDungeonMgr {
public:
    /// Takes in what the login tells.
    void SetCompleteDungeon(const std::vector<MPDungeonFormat>& completed);
    /// Groups that are not mentioned stay.
    void UpdateConditionalDungeonData(const std::vector<MPConditionalDungeonData>& groups);

    /// Records a victory. Stars are only gained.
    void Add(int32_t dungeonId, int32_t bitmask);
    bool Contain(Def::DungeonType type, int32_t dungeonId) const;
    /// 0 when there is no result.
    int32_t Get(Def::DungeonType type, int32_t dungeonId) const;
    /// The highest one in the chapter that has a result, or 0. Only the story has an order.
    int32_t LastDungeonId(Def::DungeonType type, int32_t chapter) const;
    /// How many levels of the chapter have been won in the story.
    int32_t CountDungeonMissionComplete(int32_t chapter) const;

    /// The group, or none when it is not open.
    const ConditionalDungeonData* GetUnlockEventData(int32_t eventId) const;
    bool ContainEvent(int32_t eventId) const { return GetUnlockEventData(eventId) != nullptr; }
    bool ContainEventConditionalChapter(int32_t eventId, int32_t chapter) const;
    /// Whether the player has won the chapter once.
    bool ClearOnceConditionalChapter(int32_t eventId, int32_t chapter) const;

private:
    using Results = std::map<int32_t, int32_t>;

    const Results* ResultsOf(Def::DungeonType type) const;
    void AddToStory(int32_t dungeonId, int32_t bitmask);

    Results story, free;
    /// By chapter.
    std::map<int32_t, int32_t> lastInStory;
    std::map<int32_t, ConditionalDungeonData> unlockedEvent;
};

}  // namespace ruvo
