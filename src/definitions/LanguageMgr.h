#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/Event.h"
#include "host/render/Font.h"

namespace ruvo {

/// Manages the player's language, and provides its texts and fonts. The language is saved. Screens
/// update when it changes.
class LanguageMgr {
public:
    /// The values are stored in the preferences, so they must never change.
    enum class LanguageType : int32_t {
        LANG_EN = 0,
        LANG_TC = 1,
        LANG_SC = 2,
        LANG_Vietnamese = 3,
        LANG_JP = 4,
        TOTAL_LANGUAGE = 5
    };
    enum class LanguageFontStyle : int32_t { None = 0, Title = 1, Normal = 2 };

    /// Restores the saved language. Defaults to the device's language.
    LanguageMgr();

    /// Returns a text in the current language, or the key itself if there is no text.
    static std::string getText(std::string_view key);

    LanguageType getLanguage() const { return curLang; }
    /// Sets and saves the language, and raises `OnLanguageChanged`.
    void setLanguage(LanguageType type);
    LanguageType GetNextLang() const;
    static std::vector<LanguageType> All();
    /// Returns the language that matches the device's locale. Defaults to English.
    static LanguageType PreferLanguage();

    /// Returns the code of the current language, such as "en". Localised texts, sprites and fonts
    /// are looked up by this code.
    static std::string_view getSuffix();
    static std::string_view getSuffixByLang(LanguageType type);

    /// Sets the fonts of a language. Fonts that are already set are kept.
    void initFontMapping(std::string_view suffix, host::FontPtr boldFont, host::FontPtr normalFont);
    /// Returns the current language's font, or null if none is set.
    host::FontPtr getFontByStyle(LanguageFontStyle style) const;
    host::FontPtr getFontByStyle(bool isBold) const;
    /// Returns a special font of the current language, such as "Triumph", and loads it on first
    /// use.
    host::FontPtr getFontByKind(std::string_view kind) const;

    /// Formats an integer with thousands separators.
    static std::string GetNumberString(int64_t value);
    /// Formats a duration using its two largest units. `unitSize` is the font size of the unit
    /// names. `minutes` and `seconds` are remainders, from 0 to 59.
    static std::string GetTimeFormat(double hours, double minutes, double seconds, int unitSize);
    static std::string GetTimeFormat(int64_t seconds, int unitSize);

    Event<LanguageType> OnLanguageChanged;
    /// The names of the time units in the current language.
    std::string day, hr, min, sec;

private:
    void save() const;

    LanguageType curLang = LanguageType::LANG_EN;
    std::map<std::string, host::FontPtr, std::less<>> fontMapping;
};

}  // namespace ruvo
