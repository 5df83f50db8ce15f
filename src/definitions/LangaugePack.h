#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "base/JsonSerializer.h"
#include "base/OrderedMap.h"

namespace ruvo {

/// Localised texts, keyed by language and text key. Downloaded texts are only a fallback for
/// missing keys.
class LangaugePack {
public:
    using Texts = std::unordered_map<std::string, std::string, StringHash, std::equal_to<>>;

    LangaugePack() = default;
    /// Reads a pack from JSON. If a key occurs more than once, the last text is used.
    LangaugePack(const Json& json, std::string_view source);

    /// Merges another pack into this one. Existing texts take precedence.
    void AddLanguageData(LangaugePack pack);
    /// Replaces the downloaded texts.
    void SetDownload(LangaugePack pack) { downloaded = std::move(pack.languages); }

    /// Sets the current language. `langCode` is a `Language::code`, such as "en".
    void SetLanguage(std::string_view langCode) { current = langCode; }
    /// Returns the text in the current language, or the key itself if there is no text.
    std::string GetLangData(std::string_view langKey) const;
    const std::unordered_map<std::string, Texts>& GetAllLangData() const { return languages; }

private:
    std::unordered_map<std::string, Texts> languages, downloaded;
    std::string current;
};

}  // namespace ruvo
