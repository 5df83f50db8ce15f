#pragma once

#include "core/Sorting.h"
#include "creatures/model/Ruvo.h"

namespace ruvo {

/// Returns the creatures sorted by a `Def::SortingOptions`. The sort is stable.
RuvoList SortRuvos(const RuvoList& ruvos, int32_t option, bool isDescending);

}  // namespace ruvo
