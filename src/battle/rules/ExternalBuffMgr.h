#pragma once

#include <unordered_map>
#include <vector>

#include "definitions/def/Skills.h"

namespace ruvo {

/// A bonus on one attribute that a creature brings into the battle.
struct ExtBuffData {
    Def::SkillBuffAttribute type{};
    /// 0.1 adds a tenth.
    float ratio = 1;
};

/// The bonuses that one side gets from outside the battle, by species.
class ExternalBuffMgr {
public:
    /// A new bonus replaces the species' earlier one on the same attribute.
    void add(int32_t id, ExtBuffData buffdata);
    /// The sum of what the species gets on an attribute.
    float ratio(int32_t ruvoID, Def::SkillBuffAttribute type) const;
    /// Raises a value, rounded up.
    void executeBuff(int32_t& value, int32_t ruvoID, Def::SkillBuffAttribute type) const;

private:
    std::unordered_map<int32_t, std::vector<ExtBuffData>> buffDataList;
};

}  // namespace ruvo
