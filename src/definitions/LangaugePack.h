#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "base/JsonSerializer.h"
#include "base/OrderedMap.h"

namespace ruvo {

/// Localised strings by language and localisation key. Downloaded strings are the fallback for
/// missing keys.
class LangaugePack {
public:
    using Texts = std::unordered_map<std::string, std::string, StringHash, std::equal_to<>>;

    LangaugePack() = default;
    /// Reads a pack from JSON. `source` is the file name for error messages. If a key occurs more
    /// than once, the last string wins.
    LangaugePack(const Json& json, std::string_view source);

    /// Merges another pack into this one. Existing strings take precedence.
    void AddLanguageData(LangaugePack pack);
    /// Replaces the downloaded strings.
    void SetDownloadedTexts(LangaugePack pack) {
        downloadedTexts = std::move(pack.textsByLanguage);
    }

    /// Sets the current language. `langCode` is a `Language::code`, such as "en".
    void SetLanguage(std::string_view langCode) { current = langCode; }
    /// Returns the current language's string for a key, or the key itself if there is none.
    std::string GetLangData(std::string_view langKey) const;
    const std::unordered_map<std::string, Texts>& GetAllLangData() const { return textsByLanguage; }

private:
    std::unordered_map<std::string, Texts> textsByLanguage, downloadedTexts;
    std::string current;
};

}  // namespace ruvo
