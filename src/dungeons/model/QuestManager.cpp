#include "dungeons/model/QuestManager.h"

#include <algorithm>

#include "base/Services.h"
#include "base/Text.h"
#include "connection/model/ServerLink.h"
#include "core/DateTimeHelper.h"
#include "definitions/LanguageMgr.h"
#include "definitions/Names.h"
#include "definitions/ServerTime.h"
#include "definitions/StaticDataContainer.h"
#include "wire/messages/MarketRequests.h"

namespace ruvo {

Quest::Quest(const PlayerQuestData& record, const QuestData& questData)
    : staticData(questData), type{record.type}, state(record.state), expireDate(record.endTime) {}

bool Quest::isExpire() const {
    return DateTimeHelper::ToUnixTime(expireDate) < Service<ServerTime>().NowTicks();
}

const RewardData* Quest::Reward() const {
    if (staticData.rewardId.empty()) return nullptr;
    return Service<StaticDataContainer>().Rewards().Find(staticData.rewardId.front());
}

std::string Quest::GetLangTitle() const {
    return LanguageMgr::getText(Format("mission/title/{0}", staticData.catagroy));
}

std::string Quest::GetLangDescription() const {
    if (type < QuestType::completeDungeon || type > QuestType::completeEvent) return {};
    const std::string text =
        LanguageMgr::getText(Format("mission/type/{0}", static_cast<int32_t>(type)));
    if (type == QuestType::sumLevelUp || type == QuestType::sumKillEnemy) {
        return Format(text, Def::GetRuvoName(staticData.criteriaTarget), RequiredProgress());
    }
    return Format(text, RequiredProgress());
}

void Quest::Update(const PlayerQuestData& record) {
    if (record.endTime != expireDate) {
        expireDate = record.endTime;
        current = 0;
    }
    state = record.state;
    meetTask(record.current);
}

void Quest::meetTask(int32_t newValue) {
    current = std::min(std::max(current, newValue), RequiredProgress());
    if (current == RequiredProgress() && !Claimed() && !isExpire()) state = QuestState::kClear;
}

void Quest::Claim() const {
    Service<ServerLink>().send(C2SQuestClaimRewardRequest::Build(Id(), staticData.catagroy));
}

QuestGroup& QuestManager::GetOrAddGroup(int32_t chapter) {
    const auto found = std::ranges::find(groups, chapter, &QuestGroup::chapter);
    return found == groups.end() ? groups.emplace_back(QuestGroup{chapter, {}}) : *found;
}

QuestList QuestManager::Apply(const std::vector<PlayerQuestData>& records) {
    QuestList changed;
    for (const PlayerQuestData& record : records) {
        const QuestData* questData = Service<StaticDataContainer>().Quests().Find(record.id);
        if (!questData) continue;
        QuestList& quests = GetOrAddGroup(record.catagroy).quests;
        auto quest = std::ranges::find(quests, record.id, &Quest::Id);
        if (quest == quests.end()) {
            quest = quests.insert(quest, std::make_shared<Quest>(record, *questData));
        }
        (*quest)->Update(record);
        changed.push_back(*quest);
    }
    return changed;
}

void QuestManager::InitQuest(const std::vector<PlayerQuestData>& records) {
    Apply(records);
}

void QuestManager::UpdateQuestList(const std::vector<PlayerQuestData>& records) {
    OnQuestStateChanged(Apply(records));
}

QuestList QuestManager::getDailyQuests() const {
    const auto daily = std::ranges::find(groups, Daily_Chapter_ID, &QuestGroup::chapter);
    return daily == groups.end() ? QuestList() : daily->quests;
}

std::vector<QuestGroup> QuestManager::getEventQuests() const {
    std::vector<QuestGroup> events;
    std::ranges::copy_if(groups, std::back_inserter(events),
                         [](const QuestGroup& group) { return group.chapter != Daily_Chapter_ID; });
    return events;
}

int32_t QuestManager::GetCompletedQuestCount() const {
    std::ptrdiff_t count = 0;
    for (const QuestGroup& group : groups) {
        count += std::ranges::count(group.quests, QuestState::kClear, &Quest::State);
    }
    return static_cast<int32_t>(count);
}

}  // namespace ruvo
