#include "creatures/model/BattleCharacters.h"

#include <algorithm>

#include "base/Numbers.h"
#include "creatures/model/Team.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Creatures.h"
#include "player/model/Player.h"

namespace ruvo {

void MultiplyStats(Character& creature, const StatMultipliers& multipliers) {
    int32_t* const attributes[] = {&creature.hp, &creature.attack, &creature.defense,
                                   &creature.abilityAttack, &creature.abilityDefense};
    for (std::size_t i = 0; i < multipliers.size(); ++i) {
        *attributes[i] = Ceil(multipliers[i] * static_cast<float>(*attributes[i]));
    }
}

namespace Def {

namespace {

bool HasZeroLp(const std::shared_ptr<Ruvo>& ruvo) {
    return ruvo && ruvo->LP() == 0;
}

bool IsKidnapped(const std::shared_ptr<Ruvo>& ruvo) {
    return ruvo && ruvo->Status() == RuvoStatus::kKidnapped;
}

}  // namespace

Character RuvoToCharacter(const Ruvo& ruvo, const StatMultipliers& allianceSkill) {
    Character character;
    character.level = ruvo.Level();
    character.uid = ruvo.UID();
    character.id = ruvo.SpeciesId();
    character.attack = ruvo.Attack();
    character.defense = ruvo.Defense();
    character.abilityAttack = ruvo.AbilityAttack();
    character.abilityDefense = ruvo.AbilityDefense();
    character.hp = ruvo.HP();
    character.ruvoUV = ruvo.RuvoUV();
    character.skillList = ruvo.SkillList();
    character.nature = ruvo.RuvoData().nature;
    character.bodySize = ruvo.RuvoData().bodySize;
    MultiplyStats(character, allianceSkill);
    return character;
}

RuvoAttributeType FindHighestUV(const Ruvo& ruvo) {
    using enum RuvoAttributeType;
    return std::ranges::max({HP, AD, AP, PR, MR}, {},
                            [&](RuvoAttributeType type) { return ruvo.GetUVvalue(type); });
}

int32_t GetBattleValue(const Ruvo& ruvo) {
    return GetPower(ruvo.HP(), ruvo.Attack(), ruvo.Defense(), ruvo.AbilityAttack(),
                    ruvo.AbilityDefense());
}

int32_t GetBattleValue(const RuvoList& ruvos) {
    int32_t sum = 0;
    for (const auto& ruvo : ruvos) sum += ruvo ? GetBattleValue(*ruvo) : 0;
    return sum;
}

RuvoList ToRuvos(const RuvoManager& ownedRuvos, std::span<const std::string> uids) {
    RuvoList ruvos;
    for (const std::string& uid : uids) ruvos.push_back(ownedRuvos.getRuvo(uid));
    return ruvos;
}

RuvoList GetSelectedTeamMembers(const Player& player) {
    const Team* const team = player.Teams().GetSelectedTeam();
    return team ? ToRuvos(player.Ruvos(), team->GetMembers()) : RuvoList();
}

RuvoList GetZeroLpRuvos(const RuvoList& ruvos) {
    RuvoList zeroLpRuvos;
    std::ranges::copy_if(ruvos, std::back_inserter(zeroLpRuvos), HasZeroLp);
    return zeroLpRuvos;
}

bool IsAnyZeroLpRuvo(const RuvoList& ruvos) {
    return std::ranges::any_of(ruvos, HasZeroLp);
}

bool IsAnyKidnappedRuvo(const RuvoList& ruvos) {
    return std::ranges::any_of(ruvos, IsKidnapped);
}

bool IsAllTeamHaveKidnap(const RuvoManager& ownedRuvos, const TeamManager& teams) {
    return std::ranges::all_of(teams.GetAllTeam(), [&](const Team& team) {
        return team.GetMembersCount() == 0 ||
               IsAnyKidnappedRuvo(ToRuvos(ownedRuvos, team.GetMembers()));
    });
}

}  // namespace Def
}  // namespace ruvo
