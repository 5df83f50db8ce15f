#include "definitions/LangaugePack.h"

#include <vector>

#include "base/Json.h"

namespace ruvo {

namespace {

struct LangKeyValuePair {
    std::string key, value;

    static constexpr auto fields =
        Fields(Field("key", &LangKeyValuePair::key), Field("value", &LangKeyValuePair::value));
};

struct LanguageData {
    std::string languageCode;
    std::vector<LangKeyValuePair> languageKeyValuePairs;

    static constexpr auto fields =
        Fields(Field("languageCode", &LanguageData::languageCode),
               Field("languageKeyValuePairs", &LanguageData::languageKeyValuePairs));
};

struct StoredPack {
    std::vector<LanguageData> langData;

    static constexpr auto fields = Fields(Field("langData", &StoredPack::langData));
};

}  // namespace

LangaugePack::LangaugePack(const Json& json, std::string_view source) {
    StoredPack stored;
    ReadJson(json, stored, JsonPath(source));
    for (LanguageData& language : stored.langData) {
        Texts& texts = textsByLanguage[language.languageCode];
        for (auto& [key, value] : language.languageKeyValuePairs) texts[key] = std::move(value);
    }
}

void LangaugePack::AddLanguageData(LangaugePack pack) {
    for (auto& [code, texts] : pack.textsByLanguage) textsByLanguage[code].merge(texts);
}

std::string LangaugePack::GetLangData(std::string_view langKey) const {
    for (const auto* const source : {&textsByLanguage, &downloadedTexts}) {
        const auto texts = source->find(current);
        if (texts == source->end()) continue;
        const auto found = texts->second.find(langKey);
        if (found != texts->second.end()) return found->second;
    }
    return std::string(langKey);
}

}  // namespace ruvo
