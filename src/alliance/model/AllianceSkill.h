#pragma once

#include <cstdint>

#include "base/Fields.h"

namespace ruvo {

/// What an alliance has learned of a skill.
struct AllianceSkill {
    /// A `Def::AllianceSkillType`.
    int32_t id = 0;
    /// All that its members have donated.
    int32_t exp = 0;

    static constexpr auto fields =
        Fields(Field("id", &AllianceSkill::id), Field("exp", &AllianceSkill::exp));
};

}  // namespace ruvo
