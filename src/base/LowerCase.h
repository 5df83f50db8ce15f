#pragma once

#include <string>
#include <string_view>

namespace ruvo {

/// Converts ASCII letters to lower case. Other characters stay unchanged.
inline std::string ToLowerCase(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) c = c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
    return lower;
}

}  // namespace ruvo
