#pragma once

#include <string>
#include <vector>

#include "definitions/Formulas.h"

namespace ruvo {

/// The last egg that the player has bred but not accepted yet.
struct UnfinishedEgg {
    std::string uid;
    Def::InheritedAttributes inheritedAttributes;
    /// The skills and attributes that the player has locked for the egg.
    std::vector<int32_t> keepSkills;
    std::vector<Def::RuvoAttributeType> keepUVs;
    /// The parent that the egg takes after: -50 for the left one, 50 for the right one, 0 for
    /// neither.
    int32_t trend = 0;
    /// The number of rerolls left.
    int32_t rerollCount = Def::maxRerolls;
    /// True if the attributes have been revealed.
    bool showDetail = false;
};

}  // namespace ruvo
