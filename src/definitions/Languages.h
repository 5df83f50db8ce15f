#pragma once

#include <array>
#include <string_view>

namespace ruvo {

struct Language {
    /// The language code, such as "en".
    std::string_view code;
    std::string_view fontName;
};

/// The supported languages, indexed by `LanguageMgr::LanguageType`.
inline constexpr std::array<Language, 5> languages = {
    {{"en", "Round"}, {"tc", "Round TC"}, {"sc", "Round SC"}, {"vi", "Round"}, {"jp", "Round"}}};

}  // namespace ruvo
