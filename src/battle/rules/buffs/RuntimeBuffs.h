#pragma once

#include <memory>

#include "battle/rules/buffs/RuntimeBuff.h"

/// The buffs of all skill groups.
namespace ruvo {

class ZeqCharacterControlManager;

/// The buff that the skill's group leaves, or none.
std::shared_ptr<RuntimeBuff> CreateRuntimeBuff(Battle& battle, const RuvoSkillData& skill);

// The attack step asks these three by name.

class ReflectDamageRuntimeBuff : public StackableRuntimeBuff {
public:
    static constexpr auto group = Def::SkillTypeGroup::DamageReflect;
    using StackableRuntimeBuff::ExecuteBuff;
    using StackableRuntimeBuff::StackableRuntimeBuff;

    /// What the attacker suffers of the damage.
    float ExecuteBuff(float damage) const;
};

class UndeathRuntimeBuff : public RuntimeBuff {
public:
    static constexpr auto group = Def::SkillTypeGroup::Undeath;
    using RuntimeBuff::ExecuteBuff;
    using RuntimeBuff::RuntimeBuff;

    /// What a lethal damage becomes.
    float ExecuteBuff(const ZeqCharacter& carrier, float damage) const;
};

class TauntRuntimeBuff : public StackableRuntimeBuff {
public:
    static constexpr auto group = Def::SkillTypeGroup::Taunt;
    using StackableRuntimeBuff::ExecuteBuff;
    using StackableRuntimeBuff::StackableRuntimeBuff;

    /// Draws the attacks of the other side to the carrier.
    void ExecuteBuff(ZeqCharacterControlManager& enemyTeam, ZeqCharacter& carrier) const;
    void RemoveBuff(ZeqCharacter& carrier) override;
};

}  // namespace ruvo
