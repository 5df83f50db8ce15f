#pragma once

#include <cstdint>

#include "base/Fields.h"

namespace ruvo {

/// An alliance's progress in a skill.
struct AllianceSkill {
    /// The skill's type, as a `Def::AllianceSkillType` value.
    int32_t id = 0;
    /// The total number of coins donated to the skill.
    int32_t exp = 0;

    static constexpr auto fields =
        Fields(Field("id", &AllianceSkill::id), Field("exp", &AllianceSkill::exp));
};

}  // namespace ruvo
