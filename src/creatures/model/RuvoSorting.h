#pragma once

#include "core/Sorting.h"
#include "creatures/model/Ruvo.h"

namespace ruvo {

/// Returns a sorted copy of the list, using a stable sort. `option` is a `Def::SortingOptions`
/// value.
RuvoList SortRuvos(const RuvoList& ruvos, int32_t option, bool isDescending);

}  // namespace ruvo
