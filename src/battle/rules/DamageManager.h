#pragma once

#include <optional>

#include "battle/rules/ZeqCharacter.h"

namespace ruvo {

class Battle;

/// Calculates the damage dealt by skills.
namespace DamageManager {

/// Returns the damage that a skill deals to a single target, rounded to an integer.
/// `actionSkillCount` is the number of skills played together, or `std::nullopt` for AI
/// predictions.
///
/// `TrueDamageATK` skills ignore `isHit`. `AttributeDamageATK` skills advance the battle's random
/// number generator if they hit.
float CalculateSingleTotalDamage(Battle& battle, const RuvoSkillData& skillData,
                                 const ZeqCharacter& from, const ZeqCharacter& to, bool isCritical,
                                 bool isHit, std::optional<int32_t> actionSkillCount = {});

}  // namespace DamageManager

// Immediate skill effects. The functions return the nominal amount, even if the creature gains or
// loses less HP.

namespace HealRuntimeSkill {
float Execute(ZeqCharacter& character, const RuvoSkillData& skill);
}
namespace ResurrectRuntimeSkill {
float Execute(ZeqCharacter& character, const RuvoSkillData& skill);
}
namespace ForceDamageRuntimeSkill {
float Execute(ZeqCharacter& character, const RuvoSkillData& skill);
}
/// Calculates direct damage, which depends only on the skill and the attacker's level.
namespace TrueDamageSkill {
float Execute(const ZeqCharacter& from, const RuvoSkillData& skill);
}

}  // namespace ruvo
