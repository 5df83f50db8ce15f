#include <algorithm>
#include <cmath>
#include <set>

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Items.h"
#include "practice-server/Fighters.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/BattleRequests.h"

namespace ruvo::practice {

using enum InnerGamePacketType;

namespace {

constexpr int32_t victoryBit = 1, allStarsMask = 15;

/// Returns the player's result as a `Def::RewardMask`, or 0 if the level was never won.
int32_t GetLevelResult(const Account& account, int32_t level) {
    const auto& results = *account.profile.completedDungeons;
    const auto found = std::ranges::find(results, level, &MPDungeonFormat::offset);
    return found == results.end() ? 0 : found->dungeons->front();
}

void AddResult(Account& account, int32_t level, int32_t result) {
    auto& results = *account.profile.completedDungeons;
    const auto found = std::ranges::find(results, level, &MPDungeonFormat::offset);
    if (found == results.end()) {
        results.push_back({level, {{result}}});
    } else {
        found->dungeons->front() |= result;
    }
}

bool IsOpen(const DungeonChapterData& chapter) {
    return chapter.startTime <= Now() && Now() < chapter.endTime;
}

bool IsCleared(const Account& account, const DungeonChapterData& chapter) {
    return std::ranges::all_of(chapter.levels, [&](const DungeonLevelData& level) {
        return GetLevelResult(account, level.id) != 0;
    });
}

bool HasAllStars(const Account& account, const DungeonLevelData& level) {
    // Bit 0 is the victory.
    const int32_t all = (2 << std::min<std::size_t>(level.dungeonMissions.size(), 3)) - 1;
    return (GetLevelResult(account, level.id) & all) == all;
}

}  // namespace

/// A level is open once the previous one has been won. The first level opens with its chapter.
const DungeonLevelData& GetOpenDungeonLevel(const Account& account, int32_t id) {
    const auto& data = Service<StaticDataContainer>();
    const DungeonLevelData* const level = data.GetDungeonLevelDataByID(id);
    const auto* const chapter = level ? data.GetDungeonChapterData().Find(level->chapter) : nullptr;
    if (!chapter || !IsOpen(**chapter)) throw RequestError::InvalidState;
    const auto& levels = (*chapter)->levels;
    const auto levelPosition = std::ranges::find(levels, id, &DungeonLevelData::id);
    if (levelPosition == levels.end()) throw RequestError::InvalidState;
    const bool isFirst = levelPosition == levels.begin();
    if (!isFirst && GetLevelResult(account, std::prev(levelPosition)->id) == 0 &&
        GetLevelResult(account, id) == 0) {
        throw RequestError::InvalidState;
    }
    return *level;
}

namespace {

MPQTEGroup PickQte(const DungeonLevelData& dungeon) {
    if (dungeon.qteIds.empty() || !RandomBool(dungeon.qteRate)) return {};
    const DungeonQTEData& row =
        Service<StaticDataContainer>().DungeonQTEDataList()[PickRandom(dungeon.qteIds)];
    if (row.enforceQTEid > 0) return {row.enforeQTEResultid, row.enforceQTEid};
    const auto pickOrZero = [](const std::vector<int32_t>& ids) {
        return ids.empty() ? 0 : PickRandom(ids);
    };
    return {pickOrZero(row.randomQTEResultID), pickOrZero(row.randomQTE)};
}

/// Returns the price of the boosts: one item each.
Price GetBoostPrice(const std::vector<int32_t>& boosts) {
    Price price;
    for (const int32_t id : boosts) {
        const bool isBoost =
            id == Def::DoubleExpMoney || id == Def::DoubleFever || id == Def::FriendlyCommand;
        if (!isBoost || !price.items.emplace(id, 1).second) throw RequestError::InvalidState;
    }
    return price;
}

void Enter(Client& client, const C2SEnterDungeonRequest& request) {
    Account& me = client.GetMutableAccount();
    MPProfile& profile = me.profile;
    // The event of an interrupted battle may have ended in the meantime.
    DiscardStaleBattle(client.server, me);
    const DungeonLevelData& dungeon = GetOpenDungeonLevel(me, request.dungeonid);
    std::vector<int32_t> team;
    for (const MPBattleData& member : GetFighters(me, request.teamidx)) {
        team.push_back(member.enermy.id);
    }
    const auto isConditionMet = [&](const auto& condition) {
        return Def::MeetsEntryCondition(condition, team);
    };
    if (!std::ranges::all_of(dungeon.enterDungeonSettings, isConditionMet))
        throw RequestError::InvalidTeam;
    // Players who resume a battle have already paid for its boosts.
    const auto requestedBoosts = request.useitems.value_or(std::vector<int32_t>());
    const bool isResuming = profile.resumedungeonid == dungeon.id && requestedBoosts.empty();
    if (!isResuming) {
        me.Pay(GetBoostPrice(requestedBoosts));
        me.activeBoostIds = requestedBoosts;
    }
    profile.resumedungeonid = dungeon.id;
    profile.resumedungeonteam = request.teamidx;

    MPEnterDungeonStruct battle;
    battle.rivalteam = Enemies(dungeon);
    battle.dungeonid = dungeon.id;
    battle.backgroundID = dungeon.backgroundId;
    battle.seed = GenerateSeed();
    battle.items.emplace();
    for (const int32_t id : me.activeBoostIds)
        battle.items->push_back(me.WithTotalQuantity({id, 0, {}, {}}));
    battle.enforceSkills.emplace();
    battle.ai = GetAISettings();
    battle.qte = PickQte(dungeon);
    client.Send(kGameEnterDungeonResponse, battle);
}

/// Gives the player a reward, and adds it to the response. For coins, gems and trophies, the
/// response contains the received amount, otherwise the result of `Account::ToResponseItem`.
void GrantReward(Account& account, int32_t rewardId,
                 NullableList<std::optional<MPItemInstance>>& response) {
    for (const MPItemInstance& reward : MakeRewardItems(rewardId, *account.profile.alias)) {
        account.AddItem(reward);
        using enum Def::ItemCategory;
        const Def::ItemCategory category = GetItemCategory(reward.itemType);
        const bool isBalance = category == Coins || category == Gems || category == Trophy;
        response->push_back(isBalance ? reward : account.ToResponseItem(reward));
    }
}

/// Returns whether the reward was added by an event. Players receive such rewards only with a
/// certain probability.
bool IsEventReward(const DungeonLevelData& dungeon, int32_t rewardId) {
    const auto* const event = Service<StaticDataContainer>().GetDungeonEventData(dungeon.chapter);
    return event && std::ranges::any_of(event->rewards, [&](const DungeonEventRewardData& row) {
               return row.dungeonId == dungeon.id &&
                      std::ranges::count(row.rewardIds, rewardId) > 0;
           });
}

constexpr float eventRewardProbability = 0.25f;

int32_t ApplyBonus(int32_t amount, float rate, float multiplier) {
    // Compensates for rounding: as a float, a factor such as 1.05 is slightly too small.
    constexpr float roundingTolerance = 0.001f;
    return Floor(static_cast<float>(amount) * (1 + rate) * multiplier + roundingTolerance);
}

/// Clamps a bonus rate that the client reports for skills used in the battle.
float ClampBonusRate(float rate) {
    constexpr float maxRate = 1;
    return std::isfinite(rate) ? std::clamp(rate, 0.0f, maxRate) : 0;
}

void AdvanceDungeonQuests(const PracticeServer& server, Account& me,
                          const DungeonLevelData& dungeon, int32_t result, int32_t combo) {
    const auto* const row = Service<StaticDataContainer>().GetDungeonEventData(dungeon.chapter);
    const int32_t eventGroupId = row ? row->eventgroup : 0;
    const auto advance = [&](QuestType type, int32_t amount, int32_t speciesId = 0) {
        AdvanceQuests(server, me, type, amount, speciesId, eventGroupId);
    };
    advance(QuestType::completeDungeon, 1);
    advance(QuestType::sumCompleteDungeon, 1);
    if (Def::IsEventChapter(dungeon.chapter)) advance(QuestType::completeEvent, 1);
    if (result == allStarsMask) {
        advance(QuestType::gain3Star, 1);
        advance(QuestType::sumGain3Star, 1);
    }
    advance(QuestType::killNumEnemy, static_cast<int32_t>(dungeon.enemies.size()));
    for (const int32_t enemy : dungeon.enemies) advance(QuestType::sumKillEnemy, 1, enemy);
    advance(QuestType::comboCount, combo);
}

/// Returns the level whose battle the player has finished. Throws a `RequestError` if there is
/// none, or if a victory has no survivors.
const DungeonLevelData& GetFinishedLevel(const Account& me,
                                         const C2SFinishDungeonRequest& request) {
    const int32_t id = me.profile.resumedungeonid;
    const auto* const dungeon = Service<StaticDataContainer>().GetDungeonLevelDataByID(id);
    if (id < 1 || !dungeon) throw RequestError::InvalidState;
    const auto& hp = request.hp;
    if (request.finishStatus == NetFinishStatus::Win &&
        (!hp || std::ranges::none_of(*hp, [](int32_t left) { return left > 0; }))) {
        throw RequestError::InvalidState;
    }
    return *dungeon;
}

/// Returns the bonus rate from a skill of the player's alliance.
float GetAllianceBonusRate(PracticeServer& server, const Account& me, Def::AllianceSkillType type) {
    const Alliance* const alliance = server.alliances.FindByMember(me.Id());
    if (!alliance) return 0;
    const auto skill =
        std::ranges::find(alliance->skills, static_cast<int32_t>(type), &MPAllianceSkillStruct::id);
    if (skill == alliance->skills.end()) return 0;
    return Service<StaticDataContainer>().GetAllianceSkillMultiFromExp(skill->exp, type);
}

struct VictoryRewards {
    int32_t exp = 0, coins = 0;
};

VictoryRewards CalculateRewards(PracticeServer& server, const Account& me,
                                const DungeonLevelData& dungeon,
                                const C2SFinishDungeonRequest& request) {
    const bool isDoubled = std::ranges::count(me.activeBoostIds, Def::DoubleExpMoney) > 0;
    const auto applyBonuses = [&](int32_t amount, float skillRate, Def::AllianceSkillType type) {
        return ApplyBonus(amount,
                          ClampBonusRate(skillRate) + GetAllianceBonusRate(server, me, type),
                          isDoubled ? 2 : 1);
    };
    return {applyBonuses(dungeon.rewardExp, request.expRate, Def::AllianceSkillType::Exp),
            applyBonuses(dungeon.rewardCoin, request.coinRate, Def::AllianceSkillType::Coins)};
}

/// Gives the player the rewards of a victory, and adds them to the response.
void AddRewards(Account& me, const DungeonLevelData& dungeon, const VictoryRewards& rewards,
                MPFinishDungeonStruct& response) {
    const MPItemInstance coins{Def::CoinItemId, rewards.coins, {}, {}};
    me.AddItem(coins);
    if (GetLevelResult(me, dungeon.id) == 0) {
        me.AddItem({Def::GemItemId, dungeon.rewardGem, {}, {}});
        for (const int32_t id : dungeon.firstReward) GrantReward(me, id, response.firstReward);
    }
    for (const int32_t id : dungeon.rewardItems) {
        if (GetItemCategory(Service<StaticDataContainer>().Rewards()[id].items.id) ==
            Def::ItemCategory::Coins) {
            // This reward is only a placeholder for the level's coins.
            response.fixedReward->push_back(coins);
        } else if (!IsEventReward(dungeon, id) || RandomBool(eventRewardProbability)) {
            GrantReward(me, id, response.fixedReward);
        }
    }
    me.profile.exp += rewards.exp;
}

/// Adds the stars of a level. When the player has earned all stars of a chapter, sends gems by
/// mail.
void AddStars(const PracticeServer& server, Account& me, const DungeonLevelData& dungeon,
              int32_t result) {
    constexpr int32_t gems = 20;
    const bool hadAllStars = HasAllStars(me, dungeon);
    AddResult(me, dungeon.id, result);
    const auto* const chapter =
        Service<StaticDataContainer>().GetDungeonChapterData().Find(dungeon.chapter);
    const auto hasAllStars = [&](const DungeonLevelData& level) { return HasAllStars(me, level); };
    if (hadAllStars || !chapter || !std::ranges::all_of((*chapter)->levels, hasAllStars)) return;
    SendMail(server, me,
             MakeMail("star_reward_", {{Def::GemItemId, gems, {}, {}}},
                      {std::to_string(dungeon.chapter)}));
}

void Finish(Client& client, const C2SFinishDungeonRequest& request) {
    Account& me = client.GetMutableAccount();
    MPProfile& profile = me.profile;
    const DungeonLevelData& dungeon = GetFinishedLevel(me, request);
    const bool isWon = request.finishStatus == NetFinishStatus::Win;
    // The request reports the victory separately from the stars.
    const int32_t result = victoryBit | (request.mission & allStarsMask);
    const VictoryRewards rewards =
        isWon ? CalculateRewards(client.server, me, dungeon, request) : VictoryRewards();

    MPFinishDungeonStruct response{
        {{}}, {{}}, ApplyBattleResult(me, profile.resumedungeonteam, request.hp, rewards.exp)};
    if (isWon) AddRewards(me, dungeon, rewards, response);
    profile.resumedungeonid = 0;
    me.activeBoostIds.clear();

    response.money = profile.money;
    response.gems = profile.gems;
    response.playerExp = profile.exp;
    client.Send(kGameFinishDungeonResponse, response);
    if (!isWon) return;
    AddStars(client.server, me, dungeon, result);
    AdvanceDungeonQuests(client.server, me, dungeon, result, request.combo);
    AdvanceLevelQuests(client.server, me, *response.ruvoexps, rewards.exp);
    if (Service<StaticDataContainer>().HasEventData(dungeon.chapter)) {
        client.Send(kConditionalDungeonUpdate,
                    MPConditionalDungeonUpdateData{GetAvailableEvents(me)});
    }
}

}  // namespace

std::vector<MPConditionalDungeonData> GetAvailableEvents(const Account& account) {
    // Events open after the tutorial.
    if (!account.HasFinishedTutorial()) return {};
    const auto& data = Service<StaticDataContainer>();
    std::vector<MPConditionalDungeonData> events;
    for (const DungeonEventData& row : data.DungeonEventDataList()) {
        const auto* const chapter = data.GetDungeonChapterData().Find(row.chapter);
        // Includes future events, because the client itself checks when they begin.
        if (!chapter || (*chapter)->endTime <= Now()) continue;
        auto event =
            std::ranges::find(events, row.eventgroup, &MPConditionalDungeonData::eventGroupId);
        if (event == events.end()) {
            event =
                events.insert(events.end(), {row.eventgroup, eventRewardProbability, {{}}, {{}}});
        }
        const bool isCleared = IsCleared(account, **chapter);
        if (isCleared) event->onceClearedChapterID->push_back(row.chapter);
        if (!isCleared || row.repeatable) event->openChapterIds->push_back(row.chapter);
    }
    return events;
}

std::span<const RequestHandler> DungeonHandlers() {
    static constexpr RequestHandler handlers[] = {handlerFor<Enter>, handlerFor<Finish>};
    return handlers;
}

}  // namespace ruvo::practice
