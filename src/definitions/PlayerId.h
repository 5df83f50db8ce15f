#pragma once

#include "base/LowerCase.h"
#include "base/Text.h"

namespace ruvo {

/// For comparing. Players may type other letters, small or capital, than the server writes, or
/// paste blanks with them.
inline std::string PlainPlayerId(std::string_view id) {
    return LowerCase(Trim(id));
}
inline bool IsSamePlayer(std::string_view one, std::string_view other) {
    return PlainPlayerId(one) == PlainPlayerId(other);
}

}  // namespace ruvo
