#pragma once

#include <unordered_map>
#include <vector>

#include "definitions/def/Skills.h"

namespace ruvo {

/// An attribute bonus that a team brings into battle, such as an event bonus.
struct ExtBuffData {
    Def::SkillBuffAttribute type{};
    /// The relative increase. 0.1 means +10%.
    float ratio = 1;
};

/// A team's attribute bonuses from outside the battle, keyed by species.
class ExternalBuffMgr {
public:
    /// Adds an attribute bonus for a species, replacing any existing bonus for the same attribute.
    void Add(int32_t id, ExtBuffData bonus);
    /// Returns the species' bonus for an attribute, or 0 if there is none.
    float GetBonusRatio(int32_t ruvoID, Def::SkillBuffAttribute type) const;
    /// Applies the species' attribute bonus to `value`, rounding up.
    void executeBuff(int32_t& value, int32_t ruvoID, Def::SkillBuffAttribute type) const;

private:
    std::unordered_map<int32_t, std::vector<ExtBuffData>> buffDataList;
};

}  // namespace ruvo
