#pragma once

#include "core/Sorting.h"
#include "creatures/model/Ruvo.h"

namespace ruvo {

/// Returns a stably sorted copy of the list. `option` is a `Def::SortingOptions` value.
RuvoList SortRuvos(const RuvoList& ruvos, int32_t option, bool isDescending);

}  // namespace ruvo
