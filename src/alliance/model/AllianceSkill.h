#pragma once

#include <cstdint>

#include "base/Fields.h"

namespace ruvo {

/// An alliance's progress in a skill.
struct AllianceSkill {
    /// A `Def::AllianceSkillType`.
    int32_t id = 0;
    /// The total number of coins donated by all members.
    int32_t exp = 0;

    static constexpr auto fields =
        Fields(Field("id", &AllianceSkill::id), Field("exp", &AllianceSkill::exp));
};

}  // namespace ruvo
