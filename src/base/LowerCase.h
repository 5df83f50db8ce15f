#pragma once

#include <string>
#include <string_view>

namespace ruvo {

/// Only the letters A to Z change.
inline std::string LowerCase(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) c = c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
    return lower;
}

}  // namespace ruvo
