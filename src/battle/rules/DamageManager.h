#pragma once

#include <optional>

#include "battle/rules/ZeqCharacter.h"

namespace ruvo {

class Battle;

/// What a skill's hit does to one target.
namespace DamageManager {

/// A whole number. `actionSkillCount` is the number of skills that are played together; a
/// prediction has none.
///
/// Direct damage does not ask whether it hit. Attacks with a random attribute draw one number when
/// they hit.
float CalculateSingleTotalDamage(Battle& battle, const RuvoSkillData& skillData,
                                 const ZeqCharacter& from, const ZeqCharacter& to, bool isCritical,
                                 bool isHit, std::optional<int32_t> actionSkillCount = {});

}  // namespace DamageManager

// What skills do at once. Each gives its amount, whatever the limits of the creature's HP.

namespace HealRuntimeSkill {
float Execute(ZeqCharacter& character, const RuvoSkillData& skill);
}
namespace ResurrectRuntimeSkill {
float Execute(ZeqCharacter& character, const RuvoSkillData& skill);
}
namespace ForceDamageRuntimeSkill {
float Execute(ZeqCharacter& character, const RuvoSkillData& skill);
}
/// Direct damage: only the attacker's level counts.
namespace TrueDamageSkill {
float Execute(const ZeqCharacter& from, const RuvoSkillData& skill);
}

}  // namespace ruvo
