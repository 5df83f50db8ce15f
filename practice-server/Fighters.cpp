#include "practice-server/Fighters.h"

#include <algorithm>
#include <limits>
#include <numeric>

#include "base/Services.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Dungeons.h"

namespace ruvo::practice {

MPCharacterStruct MakeFighter(const MPRuvoStruct& ruvo) {
    const RuvoData& species = Service<StaticDataContainer>().GetRuvoData()[ruvo.id];
    const auto value = [&](Def::RuvoAttributeType type, int32_t shift) {
        return ruvo.lifePoint == 0 ? 1 : species.GetAttr(type, ruvo.exp, shift);
    };
    using enum Def::RuvoAttributeType;
    MPCharacterStruct fighter;
    fighter.id = ruvo.id;
    fighter.lv = species.GetLevel(ruvo.exp);
    fighter.hp = value(HP, ruvo.uvhp);
    fighter.attack = value(AD, ruvo.uvattack);
    fighter.defense = value(PR, ruvo.uvdefense);
    fighter.abilityAttack = value(AP, ruvo.uvabilityAttack);
    fighter.abilityDefense = value(MR, ruvo.uvabilityDefense);
    fighter.nature = static_cast<int32_t>(species.nature);
    fighter.uvhp = ruvo.uvhp;
    fighter.uvattack = ruvo.uvattack;
    fighter.uvdefense = ruvo.uvdefense;
    fighter.uvabilityAttack = ruvo.uvabilityAttack;
    fighter.uvabilityDefense = ruvo.uvabilityDefense;
    fighter.skillIDs = ruvo.skillIDs;
    std::ranges::sort(*fighter.skillIDs);
    return fighter;
}

int32_t CalculatePower(const MPCharacterStruct& fighter) {
    return Def::GetPower(fighter.hp, fighter.attack, fighter.defense, fighter.abilityAttack,
                         fighter.abilityDefense);
}

std::vector<NullableText> TeamMembers(const Account& account, int32_t teamIndex) {
    const auto& teams = *account.profile.teams;
    if (teamIndex < 0 || teamIndex >= std::ssize(teams)) return {};
    return *teams[static_cast<std::size_t>(teamIndex)].uids;
}

std::vector<MPBattleData> FindFighters(const Account& account, int32_t teamIndex) {
    const auto members = TeamMembers(account, teamIndex);
    std::vector<MPBattleData> fighters;
    for (std::size_t i = 0; i < members.size(); ++i) {
        const MPRuvoStruct* const ruvo = account.FindRuvo(members[i].value_or(""));
        const auto index = static_cast<int32_t>(i);
        if (!ruvo || ruvo->lastStatus != RuvoStatus::kLocateUnknown) continue;
        fighters.push_back({index, index, MakeFighter(*ruvo), 1});
    }
    return fighters;
}

std::vector<MPBattleData> GetFighters(const Account& account, int32_t teamIndex) {
    const auto members = TeamMembers(account, teamIndex);
    const auto isSet = [&](const NullableText& uid) { return account.FindRuvo(uid.value_or("")); };
    std::vector<MPBattleData> fighters = FindFighters(account, teamIndex);
    if (fighters.empty() || std::ssize(fighters) < std::ranges::count_if(members, isSet)) {
        throw RequestError::BadTeam;
    }
    return fighters;
}

int32_t TeamScore(const Account& account) {
    int32_t score = 0;
    for (const MPBattleData& entry : FindFighters(account, 0))
        score += CalculatePower(entry.enermy);
    return score;
}

std::vector<MPBattleData> Enemies(const DungeonLevelData& dungeon) {
    // All enemies get the centre position, so that a single enemy appears there. The battle moves
    // additional enemies aside.
    constexpr auto middle = static_cast<int32_t>(Def::MainGameTeamLocator::Mid);
    const auto& data = Service<StaticDataContainer>();
    std::vector<MPBattleData> enemies;
    for (const int32_t species : dungeon.enemies) {
        MPRuvoStruct ruvo = MakeRuvo(species, "", RuvoStatus::kLocateUnknown);
        ruvo.exp = data.GetRuvoData()[species].GetRequiredExp(dungeon.enemyLevel);
        const auto order = static_cast<int32_t>(enemies.size());
        enemies.push_back({order, middle, MakeFighter(ruvo), 1});
    }
    return enemies;
}

MPAIStruct GetAISettings() {
    // With a smaller value, the computer wouldn't use commands that three creatures share.
    constexpr int32_t triggers = 3;
    MPAIActionPeriodStruct period;
    period.frequency = 3;
    period.ranges.values = {{0.1f, 1.0f}};
    return {triggers, {{}}, {{period}}};
}

int32_t NewSeed() {
    return RandomInt(std::numeric_limits<int32_t>::max());
}

std::vector<MPRuvoExpStruct> ApplyBattleResult(Account& account, int32_t teamIndex,
                                               const NullableList<int32_t>& hp, int32_t exp) {
    constexpr int32_t mostExp = 10'000'000;
    std::vector<MPRuvoExpStruct> result;
    const auto members = TeamMembers(account, teamIndex);
    for (std::size_t i = 0; i < members.size(); ++i) {
        MPRuvoStruct* const ruvo = account.FindRuvo(members[i].value_or(""));
        if (!ruvo) continue;
        const bool hasFallen = !hp || i >= hp->size() || (*hp)[i] <= 0;
        if (hasFallen && ruvo->lifePoint > 0) --ruvo->lifePoint;
        ruvo->exp = std::min(ruvo->exp + exp, mostExp);
        result.push_back({ruvo->uid, ruvo->exp, ruvo->lifePoint});
    }
    return result;
}

}  // namespace ruvo::practice
