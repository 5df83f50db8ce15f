#pragma once

#include "core/Sorting.h"
#include "creatures/model/Ruvo.h"

namespace ruvo {

/// The creatures by a `Def::SortingOptions`. Equal ones keep their order.
RuvoList SortRuvos(const RuvoList& ruvos, int32_t option, bool isDescending);

}  // namespace ruvo
