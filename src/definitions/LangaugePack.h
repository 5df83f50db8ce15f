#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "base/JsonForm.h"
#include "base/OrderedMap.h"

namespace ruvo {

/// Texts by key, for each language. The program's own pack begins empty; what is added first wins,
/// and what was downloaded comes last.
class LangaugePack {
public:
    using Texts = std::unordered_map<std::string, std::string, TextHash, std::equal_to<>>;

    LangaugePack() = default;
    /// Reads a stored pack. Of several texts for one key the last one counts.
    LangaugePack(const Json& json, std::string_view source);

    /// Adds the texts for which this pack has no key yet.
    void AddLanguageData(LangaugePack pack);
    /// Takes the place of the download before.
    void SetDownload(LangaugePack pack) { downloaded = std::move(pack.languages); }

    /// By its code in `languages`.
    void SetLanguage(std::string_view langCode) { current = langCode; }
    /// The text in the current language, or the key itself.
    std::string GetLangData(std::string_view langKey) const;
    const std::unordered_map<std::string, Texts>& GetAllLangData() const { return languages; }

private:
    std::unordered_map<std::string, Texts> languages, downloaded;
    std::string current;
};

}  // namespace ruvo
