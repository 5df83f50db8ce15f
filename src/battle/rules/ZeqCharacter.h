#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "battle/rules/buffs/CharBuffContainer.h"
#include "definitions/NetBattleData.h"
#include "definitions/StaticDataContainer.h"

namespace ruvo {

class ZeqCharacter;
class ZeqCharacterControlManager;

/// One hit or heal.
struct DamageData {
    DamageData() = default;
    DamageData(float damage, bool isCritical, bool isHit)
        : damage(damage), isCritical(isCritical && isHit), isHit(isHit) {
        if (damage < 0) healed = -damage;
    }
    /// A heal that is worth `amount`, of which a creature near full health takes less.
    static DamageData Heal(float amount, float healed) {
        DamageData heal(-amount, false, true);
        heal.healed = healed;
        return heal;
    }
    /// Direct damage comes through, whatever the guard.
    bool IsGuarded() const { return !isHit && damage == 0; }

    /// Heals are negative.
    float damage = 0;
    /// What the creature has gained; none for a hit.
    std::optional<float> healed;
    bool isCritical = false, isHit = false;
};

/// What buffs make of a creature's attributes.
struct BuffMultiper {
    float buffAtkRatio = 1, buffDefRatio = 1, buffAbilityAtkRatio = 1, buffAbilityDefRatio = 1;
    float buffedAccuracyRatio = 1, buffedEvasionRatio = 1;
    float buffedCriticalRatio = 0;
    /// These count only while the creature has the buff.
    float buffedShield = 0, buffedNatureProtect = 0;
    /// Against targets that are poisoned, confused or stunned.
    float buffedStateATK = 1;
};

/// Whom a creature or a side attacks. An override comes before the chosen target.
class ZeqCharacterTargetManager {
public:
    ZeqCharacter* GetTarget() const {
        return overrideAttackTarget ? overrideAttackTarget : originalAttackTarget;
    }

    ZeqCharacter* originalAttackTarget = nullptr;
    ZeqCharacter* overrideAttackTarget = nullptr;
};

/// One creature in a battle. A fallen one keeps 0 HP until it is revived.
class ZeqCharacter {
public:
    /// Skills that the tables don't have are left out.
    ZeqCharacter(ZeqCharacterControlManager& team, int32_t battleUid, const NetBattleData& data,
                 int32_t cost, const StaticDataContainer& tables);
    ZeqCharacter(const ZeqCharacter&) = delete;
    ZeqCharacter& operator=(const ZeqCharacter&) = delete;

    // Who it is

    int32_t BattleUID() const { return battleUid; }
    const std::string& UID() const { return uid; }
    /// The species.
    int32_t PetID() const { return petId; }
    int32_t Level() const { return level; }
    const std::string& Src() const { return src; }
    const RuvoShiftValue& RuvoUV() const { return ruvoUV; }
    Def::Nature Nature() const { return nature; }
    Def::Bodysize BodySize() const { return size; }
    int32_t Cost() const { return cost; }
    bool IsBoss() const { return isBoss; }
    Def::TeamSide TeamSide() const;
    ZeqCharacterControlManager& Team() const { return team; }
    Def::MainGameTeamLocator CurrentLocator() const { return locator; }
    void SetCurrentLocator(Def::MainGameTeamLocator value) { locator = value; }

    const std::vector<const RuvoSkillData*>& GetSkills() const { return skills; }
    /// None when the creature doesn't know the skill.
    const RuvoSkillData* GetSkillByID(int32_t id) const;
    bool HasSkill(int32_t id) const { return GetSkillByID(id) != nullptr; }

    // What it can do, buffs included

    float Attack() const { return attack * buffMultipe.buffAtkRatio; }
    float Defense() const { return defend * buffMultipe.buffDefRatio; }
    float AbilityAttack() const { return abilityAtk * buffMultipe.buffAbilityAtkRatio; }
    float AbilityDefense() const { return abilityDef * buffMultipe.buffAbilityDefRatio; }
    float Accuary() const { return buffMultipe.buffedAccuracyRatio; }
    float Evasion() const { return buffMultipe.buffedEvasionRatio; }
    float CriticalRate() const { return criticalRate + buffMultipe.buffedCriticalRatio; }
    float NonBuffAttack() const { return attack; }
    float NonBuffAbilityAttack() const { return abilityAtk; }

    // How it is

    float HP() const { return hp; }
    float MaxHP() const { return maxHp; }
    bool IsDead() const { return isDead; }
    /// The round in which it fell last.
    int32_t DeathRound() const { return deathRound; }
    bool IsStun() const { return isStun; }
    bool IsConfusion() const { return isConfusion; }

    void OnHurt(float damage) { ChangeHP(-damage); }
    void OnHeal(float value) { ChangeHP(value); }
    /// The HP may exceed the maximum.
    void OnResurrect(float value);
    void OnStun(bool value) { isStun = value; }
    void OnConfusion(bool value) { isConfusion = value; }

    BuffMultiper buffMultipe;
    CharBuffContainer buffContainer;
    ZeqCharacterTargetManager targetManager;

private:
    void ChangeHP(float change);
    void OnDead();

    ZeqCharacterControlManager& team;
    int32_t battleUid, petId, level, cost;
    std::string uid, src;
    RuvoShiftValue ruvoUV;
    float maxHp, hp, attack, defend, abilityAtk, abilityDef, criticalRate;
    Def::Nature nature;
    Def::Bodysize size;
    Def::MainGameTeamLocator locator;
    std::vector<const RuvoSkillData*> skills;
    int32_t deathRound = 0;
    bool isBoss, isDead = false, isStun = false, isConfusion = false;
};

}  // namespace ruvo
