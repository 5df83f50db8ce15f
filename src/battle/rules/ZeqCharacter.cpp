#include "battle/rules/ZeqCharacter.h"

#include <algorithm>

#include "battle/rules/Battle.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Skills.h"

namespace ruvo {

ZeqCharacter::ZeqCharacter(ZeqCharacterControlManager& team, int32_t battleUid,
                           const NetBattleData& data, int32_t cost,
                           const StaticDataContainer& staticData)
    : buffContainer(this),
      team(team),
      battleUid(battleUid),
      petId(data.enermy.id),
      level(data.enermy.level),
      cost(std::max(cost, 1)),
      uid(data.enermy.uid),
      modelName(staticData.GetRuvoData()[petId].modelName),
      ruvoUV(data.enermy.ruvoUV),
      maxHp(static_cast<float>(data.enermy.hp)),
      hp(maxHp),
      attack(static_cast<float>(data.enermy.attack)),
      defense(static_cast<float>(data.enermy.defense)),
      abilityAttack(static_cast<float>(data.enermy.abilityAttack)),
      abilityDefense(static_cast<float>(data.enermy.abilityDefense)),
      criticalRate(staticData.GetGMSetting("DefaultCriticalRate")),
      nature(data.enermy.nature),
      size(data.enermy.bodySize),
      locator(data.position),
      isBoss(data.isBoss) {
    for (const int32_t id : data.enermy.skillList) {
        if (const RuvoSkillData* skill = staticData.SkillData().Find(id)) skills.push_back(skill);
    }
}

Def::TeamSide ZeqCharacter::TeamSide() const {
    return team.Side();
}

const RuvoSkillData* ZeqCharacter::GetSkillByID(int32_t id) const {
    for (const RuvoSkillData* skill : skills) {
        if (skill->id == id) return skill;
    }
    return nullptr;
}

void ZeqCharacter::ChangeHP(float change) {
    if (isDead) return;
    hp = std::clamp(hp + change, 0.0f, maxHp);
    if (hp <= 0) OnDead();
}

void ZeqCharacter::OnDead() {
    isDead = true;
    deathRound = team.CurrentRound();
    buffContainer.Clear();
    buffMultipliers = {};
    team.OnCharacterDead(*this);
}

void ZeqCharacter::OnResurrect(float value) {
    isDead = false;
    hp = value;
    team.OnCharacaterResurrect(*this);
}

}  // namespace ruvo
