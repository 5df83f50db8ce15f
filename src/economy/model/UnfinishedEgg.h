#pragma once

#include <string>
#include <vector>

#include "definitions/Formulas.h"

namespace ruvo {

/// The egg of the player's last breeding, which waits to be accepted.
struct UnfinishedEgg {
    std::string uid;
    Def::InheritedAttributes inherited;
    /// What the player chose to keep for it.
    std::vector<int32_t> keepSkills;
    std::vector<Def::RuvoAttributeType> keepUVs;
    /// The parent who decided about it: -50 for the left one, 50 for the right one, 0 for none.
    int32_t trend = 0;
    /// How often it can still be drawn anew.
    int32_t rerollCount = Def::rerolls;
    /// Whether the attributes have been revealed.
    bool showDetail = false;
};

}  // namespace ruvo
