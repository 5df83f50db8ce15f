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

/// The result of a hit or a heal.
struct DamageData {
    DamageData() = default;
    DamageData(float damage, bool isCritical, bool isHit)
        : damage(damage), isCritical(isCritical && isHit), isHit(isHit) {
        if (damage < 0) healedAmount = -damage;
    }
    /// Creates a heal. `amount` is the nominal value, and `healed` the HP actually gained.
    static DamageData Heal(float amount, float healed) {
        DamageData heal(-amount, false, true);
        heal.healedAmount = healed;
        return heal;
    }
    /// True if the attack missed. Direct damage never misses.
    bool IsGuarded() const { return !isHit && damage == 0; }

    /// Negative for heals.
    float damage = 0;
    /// The HP actually gained by a heal, or `std::nullopt` for a hit.
    std::optional<float> healedAmount;
    bool isCritical = false, isHit = false;
};

/// The combined effect of a creature's buffs on its attributes.
struct BuffMultiper {
    float buffAtkRatio = 1, buffDefRatio = 1, buffAbilityAtkRatio = 1, buffAbilityDefRatio = 1;
    float buffedAccuracyRatio = 1, buffedEvasionRatio = 1;
    float buffedCriticalRatio = 0;
    /// Only valid while the creature has the corresponding buff.
    float buffedShield = 0, buffedNatureProtect = 0;
    /// The damage factor against poisoned, confused or stunned targets.
    float buffedStateATK = 1;
};

/// Tracks the attack target of a creature or a team. `overrideAttackTarget`, if set, takes
/// precedence.
class ZeqCharacterTargetManager {
public:
    ZeqCharacter* GetTarget() const {
        return overrideAttackTarget ? overrideAttackTarget : originalAttackTarget;
    }

    ZeqCharacter* originalAttackTarget = nullptr;
    ZeqCharacter* overrideAttackTarget = nullptr;
};

/// A creature in a battle. Once dead, it stays at 0 HP until it is revived.
class ZeqCharacter {
public:
    /// Ignores skills that aren't in `tables`.
    ZeqCharacter(ZeqCharacterControlManager& team, int32_t battleUid, const NetBattleData& data,
                 int32_t cost, const StaticDataContainer& tables);
    ZeqCharacter(const ZeqCharacter&) = delete;
    ZeqCharacter& operator=(const ZeqCharacter&) = delete;

    // Identity

    int32_t BattleUID() const { return battleUid; }
    const std::string& UID() const { return uid; }
    /// The species ID.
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
    /// Returns null if the creature doesn't have the skill.
    const RuvoSkillData* GetSkillByID(int32_t id) const;
    bool HasSkill(int32_t id) const { return GetSkillByID(id) != nullptr; }

    // Attributes, including buffs

    float Attack() const { return attack * buffMultipe.buffAtkRatio; }
    float Defense() const { return defend * buffMultipe.buffDefRatio; }
    float AbilityAttack() const { return abilityAtk * buffMultipe.buffAbilityAtkRatio; }
    float AbilityDefense() const { return abilityDef * buffMultipe.buffAbilityDefRatio; }
    float Accuary() const { return buffMultipe.buffedAccuracyRatio; }
    float Evasion() const { return buffMultipe.buffedEvasionRatio; }
    float CriticalRate() const { return criticalRate + buffMultipe.buffedCriticalRatio; }
    float NonBuffAttack() const { return attack; }
    float NonBuffAbilityAttack() const { return abilityAtk; }

    // State

    float HP() const { return hp; }
    float MaxHP() const { return maxHp; }
    bool IsDead() const { return isDead; }
    /// The round in which the creature last died.
    int32_t DeathRound() const { return deathRound; }
    bool IsStun() const { return isStun; }
    bool IsConfusion() const { return isConfusion; }

    void OnHurt(float damage) { ChangeHP(-damage); }
    void OnHeal(float value) { ChangeHP(value); }
    /// Revives the creature with `value` HP, even if that exceeds the maximum.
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
