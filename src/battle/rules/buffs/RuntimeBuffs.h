#pragma once

#include <memory>

#include "battle/rules/buffs/RuntimeBuff.h"

/// The buff implementations and their factory function.
namespace ruvo {

class ZeqCharacterControlManager;

/// Creates a skill's buff. Returns null if the skill's group doesn't create buffs.
std::shared_ptr<RuntimeBuff> CreateRuntimeBuff(Battle& battle, const RuvoSkillData& skill);

// Buffs that the playback steps use directly.

class ReflectDamageRuntimeBuff : public StackableRuntimeBuff {
public:
    static constexpr auto group = Def::SkillTypeGroup::DamageReflect;
    using StackableRuntimeBuff::ExecuteBuff;
    using StackableRuntimeBuff::StackableRuntimeBuff;

    /// Returns the damage to reflect back to the attacker.
    float ExecuteBuff(float damage) const;
};

class UndeathRuntimeBuff : public RuntimeBuff {
public:
    static constexpr auto group = Def::SkillTypeGroup::Undeath;
    using RuntimeBuff::ExecuteBuff;
    using RuntimeBuff::RuntimeBuff;

    /// Returns the damage of a lethal hit, reduced so that the carrier survives if the buff is
    /// active. Must not be called for other hits.
    float ExecuteBuff(const ZeqCharacter& carrier, float damage) const;
};

class TauntRuntimeBuff : public StackableRuntimeBuff {
public:
    static constexpr auto group = Def::SkillTypeGroup::Taunt;
    using StackableRuntimeBuff::ExecuteBuff;
    using StackableRuntimeBuff::StackableRuntimeBuff;

    /// Forces `enemyTeam` to attack the buff's carrier.
    void ExecuteBuff(ZeqCharacterControlManager& enemyTeam, ZeqCharacter& carrier) const;
    void RemoveBuff(ZeqCharacter& carrier) override;
};

}  // namespace ruvo
