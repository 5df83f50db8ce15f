#include "dungeons/model/CompleteDungeonMgr.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Services.h"
#include "base/Text.h"
#include "core/ShortCut.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Dungeons.h"
#include "wire/records/ProgressRecords.h"

namespace ruvo {

namespace {

constexpr int32_t lastStoryId = 1000;
constexpr int32_t allStarsMask = 15;

void RecordResult(std::map<int32_t, int32_t>& results, int32_t dungeonId, int32_t bitmask) {
    const auto [result, isNew] = results.try_emplace(dungeonId, bitmask);
    result->second |= bitmask & allStarsMask;
}

}  // namespace

void CompleteDungeonMgr::SetCompleteDungeon(const std::vector<MPDungeonFormat>& completedDungeons) {
    for (const auto& [offset, dungeons] : completedDungeons) {
        if (!dungeons) continue;
        int64_t id = offset;
        for (const int32_t bitmask : *dungeons) AddStoryResult(static_cast<int32_t>(id++), bitmask);
    }
}

void CompleteDungeonMgr::UpdateConditionalDungeonData(
    const std::vector<MPConditionalDungeonData>& groups) {
    for (const auto& [id, droprate, open, onceCleared] : groups) {
        ConditionalDungeonData& group = unlockedEvent[id];
        group = {id, droprate, open.value_or(std::vector<int32_t>()),
                 onceCleared.value_or(std::vector<int32_t>())};
        Log::Info(Format(
            "[CompleteDungeonMgr] InitConditionalDungeonData:{0} drop:{1} stages:{2} once:{3}", id,
            droprate, ShortCut::ToElementsString(group.openChapterIdList),
            ShortCut::ToElementsString(group.onceClearedChapterID)));
    }
}

void CompleteDungeonMgr::AddResult(int32_t dungeonId, int32_t bitmask) {
    if (dungeonId <= lastStoryId) {
        AddStoryResult(dungeonId, bitmask);
    } else {
        RecordResult(otherResults, dungeonId, bitmask);
    }
}

void CompleteDungeonMgr::AddStoryResult(int32_t dungeonId, int32_t bitmask) {
    RecordResult(storyResults, dungeonId, bitmask);
    const auto* level = Service<StaticDataContainer>().GetDungeonLevelDataByID(dungeonId);
    if (!level) return;
    int32_t& last = lastCompletedLevelIds.try_emplace(level->chapter, dungeonId).first->second;
    last = std::max(last, dungeonId);
}

const CompleteDungeonMgr::Results* CompleteDungeonMgr::FindResults(Def::DungeonType type) const {
    switch (type) {
        case Def::DungeonType::kDungeonStory:
            return &storyResults;
        case Def::DungeonType::kDungeonEvent:
        case Def::DungeonType::kDungeonDaily:
            return &otherResults;
        default:
            return nullptr;
    }
}

bool CompleteDungeonMgr::Contain(Def::DungeonType type, int32_t dungeonId) const {
    const Results* results = FindResults(type);
    return results && results->contains(dungeonId);
}

int32_t CompleteDungeonMgr::GetResult(Def::DungeonType type, int32_t dungeonId) const {
    return Contain(type, dungeonId) ? FindResults(type)->at(dungeonId) : 0;
}

int32_t CompleteDungeonMgr::LastDungeonId(Def::DungeonType type, int32_t chapter) const {
    if (type != Def::DungeonType::kDungeonStory) return 0;
    const auto last = lastCompletedLevelIds.find(chapter);
    return last == lastCompletedLevelIds.end() ? 0 : last->second;
}

int32_t CompleteDungeonMgr::CountDungeonMissionComplete(int32_t chapter) const {
    const auto* found = Service<StaticDataContainer>().GetDungeonChapterData().Find(chapter);
    if (!found) return 0;
    const auto isWon = [this](const DungeonLevelData& level) {
        return (GetResult(Def::DungeonType::kDungeonStory, level.id) & 1) != 0;
    };
    return static_cast<int32_t>(std::ranges::count_if((*found)->levels, isWon));
}

const ConditionalDungeonData* CompleteDungeonMgr::GetUnlockEventData(int32_t eventId) const {
    const auto found = unlockedEvent.find(eventId);
    return found == unlockedEvent.end() ? nullptr : &found->second;
}

bool CompleteDungeonMgr::IsEventChapterOpen(int32_t eventId, int32_t chapter) const {
    const auto* group = GetUnlockEventData(eventId);
    return group && std::ranges::count(group->openChapterIdList, chapter) > 0;
}

bool CompleteDungeonMgr::WasEventChapterCompleted(int32_t eventId, int32_t chapter) const {
    const auto* group = GetUnlockEventData(eventId);
    return group && std::ranges::count(group->onceClearedChapterID, chapter) > 0;
}

}  // namespace ruvo
