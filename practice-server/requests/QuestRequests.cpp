#include <algorithm>
#include <limits>
#include <set>

#include "base/Services.h"
#include "definitions/rows/Dungeons.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/MarketRequests.h"

namespace ruvo::practice {

using enum InnerGamePacketType;

namespace {

constexpr int32_t dailyGroupId = 0;

int32_t GetEndOfDay() {
    return static_cast<int32_t>((GetCurrentDay() + 1) * secondsPerDay);
}

/// Returns when the quests of a group end, or 0 if they aren't running.
int32_t GetGroupEndTime(int32_t group) {
    if (group == dailyGroupId) return GetEndOfDay();
    int64_t end = 0;
    for (const auto* chapter : Service<StaticDataContainer>().getEventDungeonDataByEventId(group)) {
        if (chapter->startTime <= Now() && Now() < chapter->endTime) {
            end = std::max(end, chapter->endTime);
        }
    }
    return static_cast<int32_t>(std::min<int64_t>(end, std::numeric_limits<int32_t>::max()));
}

/// Returns the quest that the player sees, or null. A quest from an earlier period is shown until
/// its reward is claimed, and hides the current one.
const MPQuestData* FindQuest(const Account& account, int32_t group, int32_t id) {
    for (const MPQuestGroupData& quests : *account.profile.questEvent) {
        if (quests.groupId != group) continue;
        const auto quest = std::ranges::find(*quests.detail, id, &MPQuestData::id);
        if (quest != quests.detail->end()) return &*quest;
    }
    return nullptr;
}

MPQuestData* FindQuest(Account& account, int32_t group, int32_t id) {
    return const_cast<MPQuestData*>(FindQuest(std::as_const(account), group, id));
}

void Claim(Client& client, const C2SQuestClaimRewardRequest& request) {
    Account& me = client.GetMutableAccount();
    MPQuestData* const quest = FindQuest(me, request.catagory, request.questid);
    if (!quest || quest->state != static_cast<int32_t>(QuestState::kClear))
        throw RequestError::InvalidState;
    const auto& rewards = Service<StaticDataContainer>().Quests()[quest->id].rewardId;
    if (rewards.empty()) throw RequestError::InvalidState;
    const auto reward = MakeRewardItems(rewards.front(), *me.profile.alias);
    for (const MPItemInstance& item : reward) {
        const bool isInvasion = GetItemCategory(item.itemType) == Def::ItemCategory::RecoverPvP;
        if (isInvasion && !me.HasRoomFor(item)) throw RequestError::InvasionLimitReached;
        me.AddItem(item);
    }
    quest->state = static_cast<int32_t>(QuestState::kRewarded);
    const MPQuestData claimed = *quest;
    RefreshQuests(me);
    client.Send(kClaimQuestResponse, MPClaimQuestData{{{reward.begin(), reward.end()}}});
    const MPQuestData* const next = FindQuest(me, request.catagory, request.questid);
    SendQuests(client.server, me, {{request.catagory, {{next ? *next : claimed}}}});
}

}  // namespace

std::vector<MPQuestGroupData> GetVisibleQuests(const Account& account,
                                               std::vector<MPQuestGroupData> quests) {
    for (MPQuestGroupData& group : quests) {
        std::erase_if(*group.detail, [&](const MPQuestData& quest) {
            const MPQuestData* const visibleQuest = FindQuest(account, group.groupId, quest.id);
            return visibleQuest && visibleQuest->endTime != quest.endTime;
        });
    }
    return quests;
}

void SendQuests(const PracticeServer& server, const Account& account,
                const std::vector<MPQuestGroupData>& changed) {
    if (changed.empty()) return;
    server.SendToPlayer(account.Id(), kQuestStatusUpdate,
                        MPQuestStatusUpdateData{{{}}, GetVisibleQuests(account, changed)});
}

void RefreshQuests(Account& account) {
    auto& groups = *account.profile.questEvent;
    for (MPQuestGroupData& group : groups) {
        std::erase_if(*group.detail, [](const MPQuestData& quest) {
            return quest.endTime <= Now() &&
                   quest.state != static_cast<int32_t>(QuestState::kClear);
        });
    }
    std::erase_if(groups, [](const MPQuestGroupData& group) { return group.detail->empty(); });
    for (const QuestData& row : Service<StaticDataContainer>().Quests()) {
        const int32_t endTime = row.id > 0 ? GetGroupEndTime(row.catagroy) : 0;
        if (endTime == 0) continue;
        auto group = std::ranges::find(groups, row.catagroy, &MPQuestGroupData::groupId);
        if (group == groups.end()) group = groups.insert(groups.end(), {row.catagroy, {{}}});
        const auto isActive = [&](const MPQuestData& quest) {
            return quest.id == row.id && quest.endTime > Now();
        };
        if (std::ranges::any_of(*group->detail, isActive)) continue;
        group->detail->push_back(
            {row.id, 0, row.type, static_cast<int32_t>(QuestState::kPending), endTime});
    }
}

void AdvanceQuests(const PracticeServer& server, Account& account, QuestType type, int32_t amount,
                   int32_t speciesId, int32_t eventGroupId) {
    std::vector<MPQuestGroupData> changed;
    for (MPQuestGroupData& group : *account.profile.questEvent) {
        if (group.groupId != dailyGroupId && group.groupId != eventGroupId &&
            eventGroupId != allEventGroups)
            continue;
        for (MPQuestData& quest : *group.detail) {
            const QuestData& row = Service<StaticDataContainer>().Quests()[quest.id];
            const bool isAffected = quest.type == static_cast<int32_t>(type) &&
                                    quest.state == static_cast<int32_t>(QuestState::kPending) &&
                                    quest.endTime > Now() &&
                                    (row.criteriaTarget == 0 || row.criteriaTarget == speciesId);
            if (!isAffected || amount < 1) continue;
            // Combos aren't added up, because the goal must be reached with a single one.
            const int32_t previousProgress = type == QuestType::comboCount ? 0 : quest.current;
            const int32_t newProgress = std::min(row.criteriaValue, previousProgress + amount);
            if (newProgress <= quest.current) continue;
            quest.current = newProgress;
            if (newProgress >= row.criteriaValue)
                quest.state = static_cast<int32_t>(QuestState::kClear);
            if (changed.empty() || changed.back().groupId != group.groupId) {
                changed.push_back({group.groupId, {{}}});
            }
            changed.back().detail->push_back(quest);
        }
    }
    if (changed.empty()) return;
    SendQuests(server, account, changed);
}

std::span<const RequestHandler> QuestHandlers() {
    static constexpr RequestHandler handlers[] = {handlerFor<Claim>};
    return handlers;
}

}  // namespace ruvo::practice
