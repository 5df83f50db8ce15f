#pragma once

#include "base/LowerCase.h"
#include "base/Text.h"

namespace ruvo {

/// All ids are in small letters, but players may type capitals, or paste blanks with them.
inline std::string ReadPlayerId(std::string_view typed) {
    return LowerCase(Trim(typed));
}

}  // namespace ruvo
