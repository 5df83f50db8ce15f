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
    /// Creates the result of a heal. `gainedHP` is the HP actually gained, which may be less than
    /// `amount`.
    static DamageData Heal(float amount, float gainedHP) {
        DamageData heal(-amount, false, true);
        heal.healedAmount = gainedHP;
        return heal;
    }
    /// Returns true if the attack missed. Direct damage never misses.
    bool IsMiss() const { return !isHit && damage == 0; }

    /// The nominal damage, even if the creature loses less HP. Negative for heals.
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
    /// The damage multipliers of Shield and NatureProtect buffs. Each is only valid while the
    /// creature has the corresponding buff.
    float buffedShield = 0, buffedNatureProtect = 0;
    /// The damage multiplier against poisoned, confused or stunned targets.
    float buffedStateATK = 1;
};

/// The attack target of a creature or a team. `overrideAttackTarget` takes precedence if set.
class ZeqCharacterTargetManager {
public:
    ZeqCharacter* GetTarget() const {
        return overrideAttackTarget ? overrideAttackTarget : originalAttackTarget;
    }

    ZeqCharacter* originalAttackTarget = nullptr;
    ZeqCharacter* overrideAttackTarget = nullptr;
};

/// A creature in a battle. A dead creature stays at 0 HP until it is revived.
class ZeqCharacter {
public:
    /// Creates a creature from its battle data. Ignores skills that aren't in `staticData`.
    ZeqCharacter(ZeqCharacterControlManager& team, int32_t battleUid, const NetBattleData& data,
                 int32_t cost, const StaticDataContainer& staticData);
    ZeqCharacter(const ZeqCharacter&) = delete;
    ZeqCharacter& operator=(const ZeqCharacter&) = delete;

    // Identity

    int32_t BattleUID() const { return battleUid; }
    const std::string& UID() const { return uid; }
    /// Returns the species ID.
    int32_t PetID() const { return petId; }
    int32_t Level() const { return level; }
    const std::string& ModelName() const { return modelName; }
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
    /// Returns the creature's skill with the given ID, or null if the creature doesn't have it.
    const RuvoSkillData* GetSkillByID(int32_t id) const;
    bool HasSkill(int32_t id) const { return GetSkillByID(id) != nullptr; }

    // Attributes, including buffs

    float Attack() const { return attack * buffMultipliers.buffAtkRatio; }
    float Defense() const { return defense * buffMultipliers.buffDefRatio; }
    float AbilityAttack() const { return abilityAttack * buffMultipliers.buffAbilityAtkRatio; }
    float AbilityDefense() const { return abilityDefense * buffMultipliers.buffAbilityDefRatio; }
    float Accuary() const { return buffMultipliers.buffedAccuracyRatio; }
    float Evasion() const { return buffMultipliers.buffedEvasionRatio; }
    float CriticalRate() const { return criticalRate + buffMultipliers.buffedCriticalRatio; }
    float NonBuffAttack() const { return attack; }
    float NonBuffAbilityAttack() const { return abilityAttack; }

    // State

    float HP() const { return hp; }
    float MaxHP() const { return maxHp; }
    bool IsDead() const { return isDead; }
    /// Returns the round in which the creature last died.
    int32_t DeathRound() const { return deathRound; }
    bool IsStun() const { return isStunned; }
    bool IsConfusion() const { return isConfused; }

    void OnHurt(float damage) { ChangeHP(-damage); }
    void OnHeal(float value) { ChangeHP(value); }
    /// Revives the creature with `value` HP, which may exceed its maximum.
    void OnResurrect(float value);
    void OnStun(bool value) { isStunned = value; }
    void OnConfusion(bool value) { isConfused = value; }

    BuffMultiper buffMultipliers;
    CharBuffContainer buffContainer;
    ZeqCharacterTargetManager targetManager;

private:
    void ChangeHP(float change);
    void OnDead();

    ZeqCharacterControlManager& team;
    int32_t battleUid, petId, level, cost;
    std::string uid, modelName;
    RuvoShiftValue ruvoUV;
    float maxHp, hp, attack, defense, abilityAttack, abilityDefense, criticalRate;
    Def::Nature nature;
    Def::Bodysize size;
    Def::MainGameTeamLocator locator;
    std::vector<const RuvoSkillData*> skills;
    int32_t deathRound = 0;
    bool isBoss, isDead = false, isStunned = false, isConfused = false;
};

}  // namespace ruvo
