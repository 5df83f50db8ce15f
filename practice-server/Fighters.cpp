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
    const RuvoData& speciesData = Service<StaticDataContainer>().GetRuvoData()[ruvo.id];
    const auto value = [&](Def::RuvoAttributeType type, int32_t shift) {
        return ruvo.lifePoint == 0 ? 1 : speciesData.GetAttr(type, ruvo.exp, shift);
    };
    using enum Def::RuvoAttributeType;
    MPCharacterStruct fighter;
    fighter.id = ruvo.id;
    fighter.lv = speciesData.GetLevel(ruvo.exp);
    fighter.hp = value(HP, ruvo.hpShift);
    fighter.attack = value(AD, ruvo.attackShift);
    fighter.defense = value(PR, ruvo.defenseShift);
    fighter.abilityAttack = value(AP, ruvo.abilityAttackShift);
    fighter.abilityDefense = value(MR, ruvo.abilityDefenseShift);
    fighter.nature = static_cast<int32_t>(speciesData.nature);
    fighter.hpShift = ruvo.hpShift;
    fighter.attackShift = ruvo.attackShift;
    fighter.defenseShift = ruvo.defenseShift;
    fighter.abilityAttackShift = ruvo.abilityAttackShift;
    fighter.abilityDefenseShift = ruvo.abilityDefenseShift;
    fighter.skillIds = ruvo.skillIds;
    std::ranges::sort(*fighter.skillIds);
    return fighter;
}

int32_t CalculatePower(const MPCharacterStruct& fighter) {
    return Def::GetPower(fighter.hp, fighter.attack, fighter.defense, fighter.abilityAttack,
                         fighter.abilityDefense);
}

std::vector<NullableText> GetTeamSlotUids(const Account& account, int32_t teamIndex) {
    const auto& teams = *account.profile.teams;
    if (teamIndex < 0 || teamIndex >= std::ssize(teams)) return {};
    return *teams[static_cast<std::size_t>(teamIndex)].uids;
}

std::vector<MPBattleData> FindAvailableFighters(const Account& account, int32_t teamIndex) {
    const auto members = GetTeamSlotUids(account, teamIndex);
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
    const auto members = GetTeamSlotUids(account, teamIndex);
    const auto exists = [&](const NullableText& uid) { return account.FindRuvo(uid.value_or("")); };
    std::vector<MPBattleData> fighters = FindAvailableFighters(account, teamIndex);
    if (fighters.empty() || std::ssize(fighters) < std::ranges::count_if(members, exists)) {
        throw RequestError::InvalidTeam;
    }
    return fighters;
}

int32_t TeamScore(const Account& account) {
    int32_t score = 0;
    for (const MPBattleData& entry : FindAvailableFighters(account, 0))
        score += CalculatePower(entry.enermy);
    return score;
}

std::vector<MPBattleData> Enemies(const DungeonLevelData& dungeon) {
    // All enemies get the centre position, so that a single enemy appears there. The battle moves
    // additional enemies aside.
    constexpr auto centerPosition = static_cast<int32_t>(Def::MainGameTeamLocator::Mid);
    const auto& data = Service<StaticDataContainer>();
    std::vector<MPBattleData> enemies;
    for (const int32_t speciesId : dungeon.enemies) {
        MPRuvoStruct ruvo = MakeRuvo(speciesId, "", RuvoStatus::kLocateUnknown);
        ruvo.exp = data.GetRuvoData()[speciesId].GetRequiredExp(dungeon.enemyLevel);
        const auto order = static_cast<int32_t>(enemies.size());
        enemies.push_back({order, centerPosition, MakeFighter(ruvo), 1});
    }
    return enemies;
}

MPAIStruct GetAISettings() {
    // Lets the AI use commands that three creatures share.
    constexpr int32_t triggers = 3;
    MPAIActionPeriodStruct period;
    period.frequency = 3;
    period.ranges.values = {{0.1f, 1.0f}};
    return {triggers, {{}}, {{period}}};
}

int32_t GenerateSeed() {
    return RandomInt(std::numeric_limits<int32_t>::max());
}

std::vector<MPRuvoExpStruct> ApplyBattleResult(Account& account, int32_t teamIndex,
                                               const NullableList<int32_t>& hp, int32_t exp) {
    constexpr int32_t maxExp = 10'000'000;
    std::vector<MPRuvoExpStruct> result;
    const auto members = GetTeamSlotUids(account, teamIndex);
    for (std::size_t i = 0; i < members.size(); ++i) {
        MPRuvoStruct* const ruvo = account.FindRuvo(members[i].value_or(""));
        if (!ruvo) continue;
        const bool isDefeated = !hp || i >= hp->size() || (*hp)[i] <= 0;
        if (isDefeated && ruvo->lifePoint > 0) --ruvo->lifePoint;
        ruvo->exp = std::min(ruvo->exp + exp, maxExp);
        result.push_back({ruvo->uid, ruvo->exp, ruvo->lifePoint});
    }
    return result;
}

}  // namespace ruvo::practice
