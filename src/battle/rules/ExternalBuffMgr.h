#pragma once

#include <unordered_map>
#include <vector>

#include "definitions/def/Skills.h"

namespace ruvo {

/// An attribute bonus from outside the battle, e.g. from an event.
struct ExtBuffData {
    Def::SkillBuffAttribute type{};
    /// The relative increase. 0.1 means +10%.
    float ratio = 1;
};

/// A team's bonuses from outside the battle, keyed by species.
class ExternalBuffMgr {
public:
    /// Adds a bonus for a species, replacing any previous bonus on the same attribute.
    void Add(int32_t id, ExtBuffData buffdata);
    /// Returns the species' bonus on an attribute, or 0 if there is none.
    float GetRatio(int32_t ruvoID, Def::SkillBuffAttribute type) const;
    /// Applies the species' bonus to `value`, rounding up.
    void executeBuff(int32_t& value, int32_t ruvoID, Def::SkillBuffAttribute type) const;

private:
    std::unordered_map<int32_t, std::vector<ExtBuffData>> buffDataList;
};

}  // namespace ruvo
