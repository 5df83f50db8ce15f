#pragma once

#include <string>
#include <string_view>

namespace ruvo {

/// Converts ASCII letters to lower case. Other characters are left unchanged.
inline std::string ToAsciiLowerCase(std::string_view text) {
    std::string lowerCaseText(text);
    for (char& c : lowerCaseText) c = c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
    return lowerCaseText;
}

}  // namespace ruvo
