#include "definitions/LanguageMgr.h"

#include <array>

#include "base/Numbers.h"
#include "base/Services.h"
#include "base/Text.h"
#include "definitions/LangaugePack.h"
#include "definitions/Languages.h"
#include "host/device/Locale.h"
#include "host/device/Preferences.h"

namespace ruvo {

namespace {

constexpr std::string_view preferenceKey = "language";
static_assert(std::size(languages) ==
              static_cast<std::size_t>(LanguageMgr::LanguageType::TOTAL_LANGUAGE));

/// Implements `LanguageMgr::getText` without requiring the manager, for use in its constructor.
std::string LookUpText(std::string_view key) {
    return ReplaceAll(Service<LangaugePack>().GetLangData(key), "<br>", "\n");
}

std::string GetFontKey(LanguageMgr::LanguageFontStyle style, std::string_view language) {
    constexpr std::array<std::string_view, 3> names = {"None", "Title", "Normal"};
    return std::string(names.at(static_cast<std::size_t>(style))) + std::string(language);
}

}  // namespace

LanguageMgr::LanguageMgr() {
    const int32_t stored = Service<host::Preferences>().GetInt(preferenceKey, -1);
    const bool isKnown = stored >= 0 && stored < std::ssize(languages);
    setLanguage(isKnown ? static_cast<LanguageType>(stored) : PreferLanguage());
}

std::string LanguageMgr::getText(std::string_view key) {
    // Creates the manager if necessary, because its constructor selects the language.
    Service<LanguageMgr>();
    return LookUpText(key);
}

void LanguageMgr::setLanguage(LanguageType type) {
    curLang = type;
    Service<LangaugePack>().SetLanguage(getSuffixByLang(type));
    save();
    day = LookUpText("common/time/day");
    hr = LookUpText("common/time/hour");
    min = LookUpText("common/time/minute");
    sec = LookUpText("common/time/second");
    OnLanguageChanged(curLang);
}

void LanguageMgr::save() const {
    auto& preferences = Service<host::Preferences>();
    preferences.SetInt(preferenceKey, static_cast<int32_t>(curLang));
    preferences.Save();
}

LanguageMgr::LanguageType LanguageMgr::GetNextLang() const {
    const auto next = (static_cast<std::size_t>(curLang) + 1) % std::size(languages);
    return static_cast<LanguageType>(next);
}

std::vector<LanguageMgr::LanguageType> LanguageMgr::GetAllLanguages() {
    std::vector<LanguageType> all;
    for (int32_t i = 0; i < std::ssize(languages); ++i) all.push_back(LanguageType{i});
    return all;
}

LanguageMgr::LanguageType LanguageMgr::PreferLanguage() {
    const std::string locale = host::DeviceLocale();
    if (locale.starts_with("vi")) return LanguageType::LANG_Vietnamese;
    // Uses traditional Chinese for all Chinese regions, but not for "zh" without a region.
    if (locale.starts_with("zh_")) return LanguageType::LANG_TC;
    return LanguageType::LANG_EN;
}

std::string_view LanguageMgr::getSuffix() {
    return getSuffixByLang(Service<LanguageMgr>().curLang);
}

std::string_view LanguageMgr::getSuffixByLang(LanguageType type) {
    return languages.at(static_cast<std::size_t>(type)).code;
}

void LanguageMgr::initFontMapping(std::string_view language, host::FontPtr boldFont,
                                  host::FontPtr normalFont) {
    fontMapping.emplace(GetFontKey(LanguageFontStyle::Normal, language), std::move(normalFont));
    fontMapping.emplace(GetFontKey(LanguageFontStyle::Title, language), std::move(boldFont));
}

host::FontPtr LanguageMgr::getFontByStyle(LanguageFontStyle style) const {
    const auto found = fontMapping.find(GetFontKey(style, getSuffixByLang(curLang)));
    return found == fontMapping.end() ? nullptr : found->second;
}

host::FontPtr LanguageMgr::getFontByStyle(bool isBold) const {
    return getFontByStyle(isBold ? LanguageFontStyle::Title : LanguageFontStyle::Normal);
}

host::FontPtr LanguageMgr::getSpecialFont(std::string_view kind) const {
    const std::string_view font = languages.at(static_cast<std::size_t>(curLang)).fontName;
    return host::FindFont(Format("{0} {1}", font, kind));
}

std::string LanguageMgr::GetNumberString(int64_t value) {
    return Format("{0:N0}", value);
}

std::string LanguageMgr::GetTimeFormat(double hours, double minutes, double seconds, int unitSize) {
    constexpr std::string_view twoUnitFormat =
        "{0:#}<size={1}>{2}</size>{3:00}<size={1}>{4}</size>";
    const LanguageMgr& units = Service<LanguageMgr>();
    if (hours >= 1) {
        return Format(twoUnitFormat, Floor<int64_t>(hours), unitSize, units.hr, minutes, units.min);
    }
    if (minutes >= 1)
        return Format(twoUnitFormat, minutes, unitSize, units.min, seconds, units.sec);
    return Format("{0:#0}<size={1}>{2}</size>", seconds, unitSize, units.sec);
}

std::string LanguageMgr::GetTimeFormat(int64_t seconds, int unitSize) {
    return GetTimeFormat(static_cast<double>(seconds / 3600),
                         static_cast<double>(seconds / 60 % 60), static_cast<double>(seconds % 60),
                         unitSize);
}

}  // namespace ruvo
