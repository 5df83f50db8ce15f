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

constexpr int32_t won = 1, allStars = 15;

/// The stars of a level, and whether it was ever won; none when it wasn't.
int32_t ResultOf(const Account& account, int32_t level) {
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
        return ResultOf(account, level.id) != 0;
    });
}

bool HasAllStars(const Account& account, const DungeonLevelData& level) {
    // The first bit is the victory.
    const int32_t all = (2 << std::min<std::size_t>(level.dungeonMissions.size(), 3)) - 1;
    return (ResultOf(account, level.id) & all) == all;
}

}  // namespace

/// Levels open one after the other, the first of a chapter with the chapter.
const DungeonLevelData& FindLevel(const Account& account, int32_t id) {
    const auto& data = Service<StaticDataContainer>();
    const DungeonLevelData* const level = data.GetDungeonLevelDataByID(id);
    const auto* const chapter = level ? data.GetDungeonChapterData().Find(level->chapter) : nullptr;
    if (!chapter || !IsOpen(**chapter)) throw Refusal::NotNow;
    const auto& levels = (*chapter)->levels;
    const auto place = std::ranges::find(levels, id, &DungeonLevelData::id);
    if (place == levels.end()) throw Refusal::NotNow;
    const bool isFirst = place == levels.begin();
    if (!isFirst && ResultOf(account, std::prev(place)->id) == 0 && ResultOf(account, id) == 0) {
        throw Refusal::NotNow;
    }
    return *level;
}

namespace {

MPQTEGroup DrawQte(const DungeonLevelData& dungeon) {
    if (dungeon.qtes.empty() || !Happens(dungeon.qteRate)) return {};
    const DungeonQTEData& row =
        Service<StaticDataContainer>().DungeonQTEDataList()[DrawOne(dungeon.qtes)];
    if (row.enforceQTEid > 0) return {row.enforeQTEResultid, row.enforceQTEid};
    const auto drawn = [](const std::vector<int32_t>& ids) {
        return ids.empty() ? 0 : DrawOne(ids);
    };
    return {drawn(row.randomQTEResultID), drawn(row.randomQTE)};
}

/// Each boost that is switched on takes one of its items.
Price PriceOf(const std::vector<int32_t>& boosts) {
    Price price;
    for (const int32_t id : boosts) {
        const bool isBoost =
            id == Def::DoubleExpMoney || id == Def::DoubleFever || id == Def::FriendlyCommand;
        if (!isBoost || !price.items.emplace(id, 1).second) throw Refusal::NotNow;
    }
    return price;
}

void Enter(Client& client, const C2SEnterDungeonRequest& request) {
    Account& me = client.ChangeMe();
    MPProfile& profile = me.profile;
    // Its event may have ended while the player was asked whether to go on.
    DropLostBattle(client.server, me);
    const DungeonLevelData& dungeon = FindLevel(me, request.dungeonid);
    std::vector<int32_t> team;
    for (const MPBattleData& member : Fighters(me, request.teamidx)) {
        team.push_back(member.enermy.id);
    }
    const auto isMet = [&](const auto& condition) {
        return Def::FulfillsCondition(condition, team);
    };
    if (!std::ranges::all_of(dungeon.enterDungeonSettings, isMet)) throw Refusal::BadTeam;
    // Who comes back to a battle that was cut off has paid for its boosts.
    const auto asked = request.useitems.value_or(std::vector<int32_t>());
    const bool isBack = profile.resumedungeonid == dungeon.id && asked.empty();
    if (!isBack) {
        me.Pay(PriceOf(asked));
        me.boosts = asked;
    }
    profile.resumedungeonid = dungeon.id;
    profile.resumedungeonteam = request.teamidx;

    MPEnterDungeonStruct battle;
    battle.rivalteam = Enemies(dungeon);
    battle.dungeonid = dungeon.id;
    battle.backgroundID = dungeon.backgroundId;
    battle.seed = NewSeed();
    battle.items.emplace();
    for (const int32_t id : me.boosts) battle.items->push_back(me.Held({id, 0, {}, {}}));
    battle.enforceSkills.emplace();
    battle.ai = ComputerPlayer();
    battle.qte = DrawQte(dungeon);
    client.Send(kGameEnterDungeonResponse, battle);
}

/// Takes a reward. The answer tells what was received of the balances that the result has as a
/// whole, what is held now of all else.
void Receive(Account& account, int32_t rewardId,
             NullableList<std::optional<MPItemInstance>>& answer) {
    for (const MPItemInstance& reward : MakeReward(rewardId, *account.profile.alias)) {
        account.Take(reward);
        using enum Def::ItemCategory;
        const Def::ItemCategory category = CategoryOf(reward.itemType);
        const bool isBalance = category == Coins || category == Gems || category == Trophy;
        answer->push_back(isBalance ? reward : account.Taken(reward));
    }
}

/// What an event adds to a dungeon comes only sometimes.
bool IsRare(const DungeonLevelData& dungeon, int32_t rewardId) {
    const auto* const event = Service<StaticDataContainer>().GetDungeonEventData(dungeon.chapter);
    return event && std::ranges::any_of(event->rewards, [&](const DungeonEventRewardData& row) {
               return row.dungeonId == dungeon.id &&
                      std::ranges::count(row.rewardIds, rewardId) > 0;
           });
}

constexpr float eventRate = 0.25f;

int32_t Raised(int32_t amount, float rate, float multiplier) {
    // As a float, a factor such as 1.05 is a little less.
    constexpr float slip = 0.001f;
    return Floor(static_cast<float>(amount) * (1 + rate) * multiplier + slip);
}

/// The rates that skills may add in a battle.
float CheckRate(float rate) {
    constexpr float most = 1;
    return std::isfinite(rate) ? std::clamp(rate, 0.0f, most) : 0;
}

void Advance(const PracticeServer& server, Account& me, const DungeonLevelData& dungeon,
             int32_t result, int32_t combo) {
    const auto* const row = Service<StaticDataContainer>().GetDungeonEventData(dungeon.chapter);
    const int32_t event = row ? row->eventgroup : 0;
    const auto advance = [&](QuestType type, int32_t amount, int32_t species = 0) {
        AdvanceQuests(server, me, type, amount, species, event);
    };
    advance(QuestType::completeDungeon, 1);
    advance(QuestType::sumCompleteDungeon, 1);
    if (Def::IsEventChapter(dungeon.chapter)) advance(QuestType::completeEvent, 1);
    if (result == allStars) {
        advance(QuestType::gain3Star, 1);
        advance(QuestType::sumGain3Star, 1);
    }
    advance(QuestType::killNumEnemy, static_cast<int32_t>(dungeon.enemies.size()));
    for (const int32_t enemy : dungeon.enemies) advance(QuestType::sumKillEnemy, 1, enemy);
    advance(QuestType::comboCount, combo);
}

/// The level whose battle the player has ended. Nobody wins without a survivor.
const DungeonLevelData& FindEnded(const Account& me, const C2SFinishDungeonRequest& request) {
    const int32_t id = me.profile.resumedungeonid;
    const auto* const dungeon = Service<StaticDataContainer>().GetDungeonLevelDataByID(id);
    if (id < 1 || !dungeon) throw Refusal::NotNow;
    const auto& hp = request.hp;
    if (request.win == NetFinishStatus::Win &&
        (!hp || std::ranges::none_of(*hp, [](int32_t left) { return left > 0; }))) {
        throw Refusal::NotNow;
    }
    return *dungeon;
}

/// What a skill of the player's alliance adds.
float AllianceRate(PracticeServer& server, const Account& me, Def::AllianceSkillType type) {
    const Alliance* const alliance = server.alliances.FindOfMember(me.Id());
    if (!alliance) return 0;
    const auto skill =
        std::ranges::find(alliance->skills, static_cast<int32_t>(type), &MPAllianceSkillStruct::id);
    if (skill == alliance->skills.end()) return 0;
    return Service<StaticDataContainer>().GetAllianceSkillMultiFromExp(skill->exp, type);
}

struct Spoils {
    int32_t exp = 0, coins = 0;
};

Spoils ReckonVictory(PracticeServer& server, const Account& me, const DungeonLevelData& dungeon,
                     const C2SFinishDungeonRequest& request) {
    const bool isDoubled = std::ranges::count(me.boosts, Def::DoubleExpMoney) > 0;
    const auto raised = [&](int32_t amount, float skillRate, Def::AllianceSkillType type) {
        return Raised(amount, CheckRate(skillRate) + AllianceRate(server, me, type),
                      isDoubled ? 2 : 1);
    };
    return {raised(dungeon.rewardExp, request.expRate, Def::AllianceSkillType::Exp),
            raised(dungeon.rewardCoin, request.coinRate, Def::AllianceSkillType::Coins)};
}

/// Gives the player all that a victory brings. The answer tells of the rewards.
void TakeSpoils(Account& me, const DungeonLevelData& dungeon, const Spoils& spoils,
                MPFinishDungeonStruct& answer) {
    const MPItemInstance coins{Def::CoinItemId, spoils.coins, {}, {}};
    me.Take(coins);
    if (ResultOf(me, dungeon.id) == 0) {
        me.Take({Def::GemItemId, dungeon.rewardGem, {}, {}});
        for (const int32_t id : dungeon.firstReward) Receive(me, id, answer.firstReward);
    }
    for (const int32_t id : dungeon.rewardItems) {
        if (CategoryOf(Service<StaticDataContainer>().Rewards()[id].items.id) ==
            Def::ItemCategory::Coins) {
            // The row only announces the level's coins.
            answer.fixedReward->push_back(coins);
        } else if (!IsRare(dungeon, id) || Happens(eventRate)) {
            Receive(me, id, answer.fixedReward);
        }
    }
    me.profile.exp += spoils.exp;
}

/// Whoever has now all stars of a chapter finds gems in a letter.
void AddStars(const PracticeServer& server, Account& me, const DungeonLevelData& dungeon,
              int32_t result) {
    constexpr int32_t gems = 20;
    const bool hadAll = HasAllStars(me, dungeon);
    AddResult(me, dungeon.id, result);
    const auto* const chapter =
        Service<StaticDataContainer>().GetDungeonChapterData().Find(dungeon.chapter);
    const auto isDone = [&](const DungeonLevelData& level) { return HasAllStars(me, level); };
    if (hadAll || !chapter || !std::ranges::all_of((*chapter)->levels, isDone)) return;
    SendMail(server, me,
             MakeMail("star_reward_", {{Def::GemItemId, gems, {}, {}}},
                      {std::to_string(dungeon.chapter)}));
}

void Finish(Client& client, const C2SFinishDungeonRequest& request) {
    Account& me = client.ChangeMe();
    MPProfile& profile = me.profile;
    const DungeonLevelData& dungeon = FindEnded(me, request);
    const bool isWon = request.win == NetFinishStatus::Win;
    // The stars travel beside the victory itself.
    const int32_t result = won | (request.mission & allStars);
    const Spoils spoils = isWon ? ReckonVictory(client.server, me, dungeon, request) : Spoils();

    MPFinishDungeonStruct answer{
        {{}}, {{}}, EndFight(me, profile.resumedungeonteam, request.hp, spoils.exp)};
    if (isWon) TakeSpoils(me, dungeon, spoils, answer);
    profile.resumedungeonid = 0;
    me.boosts.clear();

    answer.money = profile.money;
    answer.gem = profile.gems;
    answer.kxp = profile.exp;
    client.Send(kGameFinishDungeonResponse, answer);
    if (!isWon) return;
    AddStars(client.server, me, dungeon, result);
    Advance(client.server, me, dungeon, result, request.combo);
    CountLevels(client.server, me, *answer.ruvoexps, spoils.exp);
    if (Service<StaticDataContainer>().ContainEventDataChapter(dungeon.chapter)) {
        client.Send(kConditionalDungeonUpdate, MPConditionalDungeonUpdateData{OpenEvents(me)});
    }
}

}  // namespace

std::vector<MPConditionalDungeonData> OpenEvents(const Account& account) {
    // Newcomers have the guide to follow.
    if (!account.HasFinishedTutorial()) return {};
    const auto& data = Service<StaticDataContainer>();
    std::vector<MPConditionalDungeonData> events;
    for (const DungeonEventData& row : data.DungeonEventDataList()) {
        const auto* const chapter = data.GetDungeonChapterData().Find(row.chapter);
        // One that begins later is told, too: the client knows when.
        if (!chapter || (*chapter)->endTime <= Now()) continue;
        auto event =
            std::ranges::find(events, row.eventgroup, &MPConditionalDungeonData::eventGroupId);
        if (event == events.end()) {
            event = events.insert(events.end(), {row.eventgroup, eventRate, {{}}, {{}}});
        }
        const bool isCleared = IsCleared(account, **chapter);
        if (isCleared) event->onceClearedChapterID->push_back(row.chapter);
        if (!isCleared || row.repeatable) event->openChapterIds->push_back(row.chapter);
    }
    return events;
}

std::span<const RequestRow> DungeonRows() {
    static constexpr RequestRow rows[] = {rowOf<Enter>, rowOf<Finish>};
    return rows;
}

}  // namespace ruvo::practice
