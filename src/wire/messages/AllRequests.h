#pragma once

#include <tuple>

#include "wire/messages/CreatureRequests.h"

namespace ruvo {

/// Every request by theme. A new theme is a header that ends with its list of types, a source file
/// like CreatureRequests.cpp, and its place here.
using AllRequests = std::tuple<CreatureRequests>;

}  // namespace ruvo
