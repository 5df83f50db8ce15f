#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/Event.h"
#include "host/render/Font.h"

namespace ruvo {

/// Manages the display language and provides localised strings and fonts.
class LanguageMgr {
public:
    /// The supported languages. The values are persisted, so they must never change.
    enum class LanguageType : int32_t {
        LANG_EN = 0,
        LANG_TC = 1,
        LANG_SC = 2,
        LANG_Vietnamese = 3,
        LANG_JP = 4,
        TOTAL_LANGUAGE = 5
    };
    enum class LanguageFontStyle : int32_t { None = 0, Title = 1, Normal = 2 };

    /// Restores the saved language, defaulting to `PreferLanguage`.
    LanguageMgr();

    /// Returns the localised string for a key, or the key itself if there is none.
    static std::string getText(std::string_view key);

    LanguageType getLanguage() const { return curLang; }
    /// Sets and persists the language, then raises `OnLanguageChanged`.
    void setLanguage(LanguageType type);
    LanguageType GetNextLang() const;
    static std::vector<LanguageType> GetAllLanguages();
    /// Returns the default for the device's locale: Vietnamese, traditional Chinese or English.
    static LanguageType PreferLanguage();

    /// Returns the current language code, such as "en".
    static std::string_view getSuffix();
    static std::string_view getSuffixByLang(LanguageType type);

    /// Registers a language's fonts, keeping any that are already registered.
    void initFontMapping(std::string_view suffix, host::FontPtr boldFont, host::FontPtr normalFont);
    /// Returns the current language's font for a style, or null if none is registered.
    host::FontPtr getFontByStyle(LanguageFontStyle style) const;
    host::FontPtr getFontByStyle(bool isBold) const;
    /// Returns the current language's variant of a special font, such as "Triumph", or null.
    host::FontPtr getSpecialFont(std::string_view kind) const;

    /// Formats an integer with thousands separators.
    static std::string GetNumberString(int64_t value);
    /// Formats a duration using its two largest units. `minutes` and `seconds` must be between 0
    /// and 59. `unitSize` is the font size of the unit names.
    static std::string GetTimeFormat(double hours, double minutes, double seconds, int unitSize);
    static std::string GetTimeFormat(int64_t seconds, int unitSize);

    Event<LanguageType> OnLanguageChanged;
    /// The localised names of the time units.
    std::string day, hr, min, sec;

private:
    void save() const;

    LanguageType curLang = LanguageType::LANG_EN;
    std::map<std::string, host::FontPtr, std::less<>> fontMapping;
};

}  // namespace ruvo
