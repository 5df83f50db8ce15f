#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/Event.h"
#include "host/render/Font.h"

namespace ruvo {

/// The language of the player. It is remembered, and screens follow its change.
class LanguageMgr {
public:
    /// The numbers are stored in the preferences.
    enum class LanguageType : int32_t {
        LANG_EN = 0,
        LANG_TC = 1,
        LANG_SC = 2,
        LANG_Vietnamese = 3,
        LANG_JP = 4,
        TOTAL_LANGUAGE = 5
    };
    enum class LanguageFontStyle : int32_t { None = 0, Title = 1, Normal = 2 };

    /// Begins with the stored language, or else with the device's.
    LanguageMgr();

    /// The text of a key in the current language; the key itself when there is none.
    static std::string getText(std::string_view key);

    LanguageType getLanguage() const { return curLang; }
    /// Also remembers the language.
    void setLanguage(LanguageType type);
    LanguageType GetNextLang() const;
    static std::vector<LanguageType> All();
    /// The best language for this device.
    static LanguageType PreferLanguage();

    /// The code that names the language's texts, pictures and fonts, such as "en".
    static std::string_view getSuffix();
    static std::string_view getSuffixByLang(LanguageType type);

    /// The first fonts for a language stay.
    void initFontMapping(std::string_view suffix, host::FontPtr boldFont, host::FontPtr normalFont);
    /// The font of the current language, or none.
    host::FontPtr getFontByStyle(LanguageFontStyle style) const;
    host::FontPtr getFontByStyle(bool isBold) const;
    /// Another font of the current language, such as "Triumph". It is loaded when first asked for.
    host::FontPtr getFontByKind(std::string_view kind) const;

    /// With digits in groups of three.
    static std::string GetNumberString(int64_t value);
    /// The two largest units of a time, the unit words in the size `unitSize`. The hours are those
    /// of the whole time, minutes and seconds the rest.
    static std::string GetTimeFormat(double hours, double minutes, double seconds, int unitSize);
    static std::string GetTimeFormat(int64_t seconds, int unitSize);

    Event<LanguageType> OnLanguageChanged;
    /// The words for units of time in the current language.
    std::string day, hr, min, sec;

private:
    void save() const;

    LanguageType curLang = LanguageType::LANG_EN;
    std::map<std::string, host::FontPtr, std::less<>> fontMapping;
};

}  // namespace ruvo
