#pragma once

#include <tuple>

#include "wire/messages/CreatureRequests.h"

namespace ruvo {

/// Every type that can travel, by theme.
using AllTypes = std::tuple<CreatureRequests>;

}  // namespace ruvo
