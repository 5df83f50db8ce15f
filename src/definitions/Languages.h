#pragma once

#include <array>
#include <string_view>

namespace ruvo {

struct Language {
    /// What names its texts, pictures and fonts.
    std::string_view code;
    std::string_view font;
};

/// In the order of `LanguageMgr::LanguageType`.
inline constexpr std::array<Language, 5> languages = {
    {{"en", "Round"}, {"tc", "Round TC"}, {"sc", "Round SC"}, {"vi", "Round"}, {"jp", "Round"}}};

}  // namespace ruvo
