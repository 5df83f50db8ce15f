#pragma once

#include <memory>

#include "battle/rules/buffs/RuntimeBuff.h"

/// The buff implementations for all skill groups.
namespace ruvo {

class ZeqCharacterControlManager;

/// Creates a skill's buff. Returns null if the skill's group has none.
std::shared_ptr<RuntimeBuff> CreateRuntimeBuff(Battle& battle, const RuvoSkillData& skill);

// These classes are declared here because the playback steps use them directly.

class ReflectDamageRuntimeBuff : public StackableRuntimeBuff {
public:
    static constexpr auto group = Def::SkillTypeGroup::DamageReflect;
    using StackableRuntimeBuff::ExecuteBuff;
    using StackableRuntimeBuff::StackableRuntimeBuff;

    /// Returns the damage that is reflected back to the attacker.
    float ExecuteBuff(float damage) const;
};

class UndeathRuntimeBuff : public RuntimeBuff {
public:
    static constexpr auto group = Def::SkillTypeGroup::Undeath;
    using RuntimeBuff::ExecuteBuff;
    using RuntimeBuff::RuntimeBuff;

    /// Returns the damage of a lethal hit, reduced so that the carrier survives.
    float ExecuteBuff(const ZeqCharacter& carrier, float damage) const;
};

class TauntRuntimeBuff : public StackableRuntimeBuff {
public:
    static constexpr auto group = Def::SkillTypeGroup::Taunt;
    using StackableRuntimeBuff::ExecuteBuff;
    using StackableRuntimeBuff::StackableRuntimeBuff;

    /// Makes `enemyTeam` attack the carrier.
    void ExecuteBuff(ZeqCharacterControlManager& enemyTeam, ZeqCharacter& carrier) const;
    void RemoveBuff(ZeqCharacter& carrier) override;
};

}  // namespace ruvo
