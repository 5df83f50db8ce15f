#pragma once

#include <array>
#include <string_view>

namespace ruvo {

struct Language {
    /// The key for the language's texts, sprites and fonts.
    std::string_view code;
    std::string_view font;
};

/// Indexed by `LanguageMgr::LanguageType`.
inline constexpr std::array<Language, 5> languages = {
    {{"en", "Round"}, {"tc", "Round TC"}, {"sc", "Round SC"}, {"vi", "Round"}, {"jp", "Round"}}};

}  // namespace ruvo
