#pragma once

#include "base/LowerCase.h"
#include "base/Text.h"

namespace ruvo {

/// Normalises a player ID for comparison by trimming whitespace and converting it to lower case.
inline std::string NormalizePlayerId(std::string_view id) {
    return ToAsciiLowerCase(Trim(id));
}
inline bool IsSamePlayer(std::string_view id, std::string_view other) {
    return NormalizePlayerId(id) == NormalizePlayerId(other);
}

}  // namespace ruvo
