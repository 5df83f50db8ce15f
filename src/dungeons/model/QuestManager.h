#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Event.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Items.h"
#include "dungeons/model/PlayerQuestData.h"

namespace ruvo {

/// A daily or event quest, with the player's progress as reported by the server.
class Quest {
public:
    Quest(const PlayerQuestData& record, const QuestData& row);

    int32_t Id() const { return staticData.id; }
    QuestType Type() const { return type; }
    int32_t Current() const { return current; }
    int32_t Max() const { return staticData.criteriaValue; }
    QuestState State() const { return state; }
    bool Claimed() const { return state == QuestState::kRewarded; }
    /// Returns whether the quest has expired according to the server time.
    bool isExpire() const;

    const QuestData& StaticData() const { return staticData; }
    /// Returns null if the quest has no reward.
    const RewardData* Reward() const;
    std::string GetLangTitle() const;
    std::string GetLangDescription() const;

    /// Applies the server's data. Resets the progress if the end time has changed.
    void Update(const PlayerQuestData& record);
    /// Requests the reward from the server. The state changes when the server responds.
    void Claim() const;

private:
    /// Raises the progress. The reward becomes claimable if the goal is reached in time.
    void meetTask(int32_t newValue);

    const QuestData& staticData;
    QuestType type;
    QuestState state;
    int32_t current = 0;
    DateTime expireDate;
};

using QuestList = std::vector<std::shared_ptr<Quest>>;

/// The quests of one event group, or the daily quests.
struct QuestGroup {
    int32_t chapter = 0;
    QuestList quests;
};

/// The player's daily and event quests.
class QuestManager {
public:
    static constexpr int32_t Daily_Chapter_ID = 0;

    /// Adds or updates quests with the server's data. Existing `Quest` objects are reused. Quests
    /// that aren't in the static data are ignored.
    void InitQuest(const std::vector<PlayerQuestData>& records);
    /// Like `InitQuest`, but also raises `OnQuestStateChanged`.
    void UpdateQuestList(const std::vector<PlayerQuestData>& records);

    const std::vector<QuestGroup>& GetQuests() const { return groups; }
    QuestList getDailyQuests() const;
    std::vector<QuestGroup> getEventQuests() const;
    /// Returns the number of claimable rewards.
    int32_t GetCompletedQuestCount() const;

    Event<const QuestList&> OnQuestStateChanged;

private:
    QuestList Apply(const std::vector<PlayerQuestData>& records);
    QuestGroup& GetOrAddGroup(int32_t chapter);

    std::vector<QuestGroup> groups;
};

}  // namespace ruvo
