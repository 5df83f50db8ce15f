#pragma once

#include "definitions/LanguageMgr.h"
#include "host/ui/Text.h"

namespace ruvo {

/// A localised text component. Its font and font size depend on the language. Bold text uses the
/// language's title font.
class UIText : public host::Text {
public:
    void OnCreated() override;

    /// Shows the localised string for `key` and updates it when the language changes.
    void SetTextKey(std::string key);

private:
    void SetLanguage(LanguageMgr::LanguageType type);
    void ApplyFontSize(LanguageMgr::LanguageType type);
    void ApplyLanguage();

    std::string langKey;
    /// The name of a special font, such as "Triumph". If empty, the current language's regular
    /// fonts are used.
    std::string specialFontName;
    /// The font size for each language. Values below 1 select the default size.
    int32_t engFontSize = -1, tcFontSize = -1, scFontSize = -1, jpFontSize = -1;
    bool isBold = false;
    /// Whether the template specifies a custom font. Custom fonts are kept when the language
    /// changes.
    bool hasCustomFont = false;
    float defaultFontSize = 20;

public:
    static constexpr auto fields =
        Fields(Field("langKey", &UIText::langKey), Field("fontKind", &UIText::specialFontName),
               Field("engFontSize", &UIText::engFontSize), Field("tcFontSize", &UIText::tcFontSize),
               Field("scFontSize", &UIText::scFontSize), Field("jpFontSize", &UIText::jpFontSize),
               Field("isBold", &UIText::isBold), host::Text::fields);
};

}  // namespace ruvo
