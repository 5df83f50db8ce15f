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
    Quest(const PlayerQuestData& record, const QuestData& questData);

    int32_t Id() const { return staticData.id; }
    QuestType Type() const { return type; }
    int32_t Current() const { return current; }
    int32_t RequiredProgress() const { return staticData.criteriaValue; }
    QuestState State() const { return state; }
    bool Claimed() const { return state == QuestState::kRewarded; }
    /// Returns true if the quest has expired according to the server clock.
    bool isExpire() const;

    const QuestData& StaticData() const { return staticData; }
    /// Returns the quest's reward, or null if it has none.
    const RewardData* Reward() const;
    std::string GetLangTitle() const;
    std::string GetLangDescription() const;

    /// Updates the quest with data from the server. Resets the progress if the end time has
    /// changed.
    void Update(const PlayerQuestData& record);
    /// Sends a request to claim the reward. The quest's state changes once the server responds.
    void Claim() const;

private:
    /// Raises the progress to `newValue`, unless it is already higher. The reward becomes claimable
    /// if the quest is complete, hasn't expired and hasn't been claimed.
    void meetTask(int32_t newValue);

    const QuestData& staticData;
    QuestType type;
    QuestState state;
    int32_t current = 0;
    DateTime expireDate;
};

using QuestList = std::vector<std::shared_ptr<Quest>>;

/// The quests of an event group, or all daily quests.
struct QuestGroup {
    int32_t chapter = 0;
    QuestList quests;
};

/// Manages the player's daily and event quests.
class QuestManager {
public:
    static constexpr int32_t Daily_Chapter_ID = 0;

    /// Adds or updates quests with data from the server, reusing existing `Quest` objects. Ignores
    /// quests that aren't in the static data.
    void InitQuest(const std::vector<PlayerQuestData>& records);
    /// Adds or updates quests with data from the server, then raises `OnQuestStateChanged`.
    void UpdateQuestList(const std::vector<PlayerQuestData>& records);

    const std::vector<QuestGroup>& GetQuests() const { return groups; }
    QuestList getDailyQuests() const;
    std::vector<QuestGroup> getEventQuests() const;
    /// Returns the number of completed quests with unclaimed rewards.
    int32_t GetCompletedQuestCount() const;

    Event<const QuestList&> OnQuestStateChanged;

private:
    QuestList Apply(const std::vector<PlayerQuestData>& records);
    QuestGroup& GetOrAddGroup(int32_t chapter);

    std::vector<QuestGroup> groups;
};

}  // namespace ruvo
