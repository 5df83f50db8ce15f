#pragma once

#include <tuple>

namespace ruvo {

/// Every server record by theme. A new theme is a header that ends with its list of types, a source
/// file that instantiates their formatters, and its place here.
using AllRecords = std::tuple<>;

}  // namespace ruvo
