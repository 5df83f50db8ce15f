#pragma once

#include <string>
#include <vector>

#include "definitions/Formulas.h"

namespace ruvo {

/// An egg that the player has bred but not yet accepted.
struct UnfinishedEgg {
    std::string uid;
    Def::InheritedAttributes inheritedAttributes;
    /// The skills and attributes that the player has locked.
    std::vector<int32_t> keepSkills;
    std::vector<Def::RuvoAttributeType> keepUVs;
    /// The dominant parent: -50 (left), 50 (right) or 0 (neither).
    int32_t trend = 0;
    /// The number of rerolls left.
    int32_t rerollCount = Def::maxRerolls;
    /// Whether the player has revealed the egg's attributes.
    bool showDetail = false;
};

}  // namespace ruvo
