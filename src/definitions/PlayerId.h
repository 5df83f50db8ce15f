#pragma once

#include "base/LowerCase.h"
#include "base/Text.h"

namespace ruvo {

/// Normalises a player ID for comparison. IDs that players type or paste can differ in case and
/// have surrounding whitespace.
inline std::string NormalizePlayerId(std::string_view id) {
    return ToLowerCase(Trim(id));
}
inline bool IsSamePlayer(std::string_view one, std::string_view other) {
    return NormalizePlayerId(one) == NormalizePlayerId(other);
}

}  // namespace ruvo
