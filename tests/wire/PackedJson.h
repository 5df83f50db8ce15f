#pragma once

#include <gmock/gmock.h>

#include <algorithm>

#include "base/Json.h"

namespace ruvo {

/// Encodes JSON as an uncompressed message body, without using the code under test.
inline std::vector<uint8_t> PackJson(std::string_view json) {
    return OrderedJson::to_msgpack(OrderedJson::parse(json));
}

/// Matches an uncompressed message body that has exactly the same bytes as `PackJson(json)`.
MATCHER_P(Encodes, json, "") {
    *result_listener << "which encodes " << OrderedJson::from_msgpack(arg, true, false);
    return std::ranges::equal(arg, PackJson(json));
}

}  // namespace ruvo
