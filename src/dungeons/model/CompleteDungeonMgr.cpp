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
constexpr int32_t allStars = 15;

void Record(std::map<int32_t, int32_t>& results, int32_t dungeonId, int32_t bitmask) {
    const auto [result, isNew] = results.try_emplace(dungeonId, bitmask);
    result->second |= bitmask & allStars;
}

}  // namespace

void CompleteDungeonMgr::SetCompleteDungeon(const std::vector<MPDungeonFormat>& completed) {
    for (const auto& [offset, dungeons] : completed) {
        if (!dungeons) continue;
        int64_t id = offset;
        for (const int32_t bitmask : *dungeons) AddToStory(static_cast<int32_t>(id++), bitmask);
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

void CompleteDungeonMgr::Add(int32_t dungeonId, int32_t bitmask) {
    if (dungeonId <= lastStoryId) {
        AddToStory(dungeonId, bitmask);
    } else {
        Record(free, dungeonId, bitmask);
    }
}

void CompleteDungeonMgr::AddToStory(int32_t dungeonId, int32_t bitmask) {
    Record(story, dungeonId, bitmask);
    const auto* level = Service<StaticDataContainer>().GetDungeonLevelDataByID(dungeonId);
    if (!level) return;
    int32_t& last = lastInStory.try_emplace(level->chapter, dungeonId).first->second;
    last = std::max(last, dungeonId);
}

const CompleteDungeonMgr::Results* CompleteDungeonMgr::ResultsOf(Def::DungeonType type) const {
    switch (type) {
        case Def::DungeonType::kDungeonStory:
            return &story;
        case Def::DungeonType::kDungeonEvent:
        case Def::DungeonType::kDungeonDaily:
            return &free;
        default:
            return nullptr;
    }
}

bool CompleteDungeonMgr::Contain(Def::DungeonType type, int32_t dungeonId) const {
    const Results* results = ResultsOf(type);
    return results && results->contains(dungeonId);
}

int32_t CompleteDungeonMgr::Get(Def::DungeonType type, int32_t dungeonId) const {
    return Contain(type, dungeonId) ? ResultsOf(type)->at(dungeonId) : 0;
}

int32_t CompleteDungeonMgr::LastDungeonId(Def::DungeonType type, int32_t chapter) const {
    if (type != Def::DungeonType::kDungeonStory) return 0;
    const auto last = lastInStory.find(chapter);
    return last == lastInStory.end() ? 0 : last->second;
}

int32_t CompleteDungeonMgr::CountDungeonMissionComplete(int32_t chapter) const {
    const auto* found = Service<StaticDataContainer>().GetDungeonChapterData().Find(chapter);
    if (!found) return 0;
    const auto isWon = [this](const DungeonLevelData& level) {
        return (Get(Def::DungeonType::kDungeonStory, level.id) & 1) != 0;
    };
    return static_cast<int32_t>(std::ranges::count_if((*found)->levels, isWon));
}

const ConditionalDungeonData* CompleteDungeonMgr::GetUnlockEventData(int32_t eventId) const {
    const auto found = unlockedEvent.find(eventId);
    return found == unlockedEvent.end() ? nullptr : &found->second;
}

bool CompleteDungeonMgr::ContainEventConditionalChapter(int32_t eventId, int32_t chapter) const {
    const auto* group = GetUnlockEventData(eventId);
    return group && std::ranges::count(group->openChapterIdList, chapter) > 0;
}

bool CompleteDungeonMgr::ClearOnceConditionalChapter(int32_t eventId, int32_t chapter) const {
    const auto* group = GetUnlockEventData(eventId);
    return group && std::ranges::count(group->onceClearedChapterID, chapter) > 0;
}

}  // namespace ruvo
