#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Event.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Items.h"
#include "dungeons/model/PlayerQuestData.h"

namespace ruvo {

/// A daily quest, or one of an event, as far as the server has counted.
class Quest {
public:
    Quest(const PlayerQuestData& record, const QuestData& row);

    int32_t Id() const { return staticData.id; }
    QuestType Type() const { return type; }
    int32_t Current() const { return current; }
    int32_t Max() const { return staticData.criteriaValue; }
    QuestState State() const { return state; }
    bool Claimed() const { return state == QuestState::kRewarded; }
    /// By the server's clock.
    bool isExpire() const;

    const QuestData& StaticData() const { return staticData; }
    /// The reward, or none.
    const RewardData* Reward() const;
    std::string GetLangTitle() const;
    std::string GetLangDescription() const;

    /// With a new end the quest begins anew.
    void Update(const PlayerQuestData& record);
    /// Asks the server for the reward. The state changes when it answers.
    void Claim() const;

private:
    /// Who reaches the goal in time can claim the reward.
    void meetTask(int32_t newValue);

    const QuestData& staticData;
    QuestType type;
    QuestState state;
    int32_t current = 0;
    DateTime expireDate;
};

using QuestList = std::vector<std::shared_ptr<Quest>>;

/// The daily quests, or those of one event.
struct QuestGroup {
    int32_t chapter = 0;
    QuestList quests;
};

/// The player's quests.
class QuestManager {
public:
    static constexpr int32_t Daily_Chapter_ID = 0;

    /// Takes in what the server tells. A quest that is known stays the same object; one that the
    /// static data does not know is left out.
    void InitQuest(const std::vector<PlayerQuestData>& records);
    /// The same, and tells it.
    void UpdateQuestList(const std::vector<PlayerQuestData>& records);

    const std::vector<QuestGroup>& GetQuests() const { return groups; }
    QuestList getDailyQuests() const;
    std::vector<QuestGroup> getEventQuests() const;
    /// How many rewards wait.
    int32_t GetCompletedQuestCount() const;

    Event<const QuestList&> OnQuestStateChanged;

private:
    QuestList Apply(const std::vector<PlayerQuestData>& records);
    QuestGroup& GroupOf(int32_t chapter);

    std::vector<QuestGroup> groups;
};

}  // namespace ruvo
