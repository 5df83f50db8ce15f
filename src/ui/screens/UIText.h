#pragma once

#include "definitions/LanguageMgr.h"
#include "host/ui/Text.h"

namespace ruvo {

/// A localised text. Its font and size depend on the language, and bold texts use the language's
/// title font.
class UIText : public host::Text {
public:
    void OnCreated() override;

    /// Shows the text of a localisation key, and updates it when the language changes.
    void SetLangKey(std::string key);

private:
    void SetLanguage(LanguageMgr::LanguageType type);
    void ApplyFontSize(LanguageMgr::LanguageType type);
    void ApplyLanguage();

    std::string langKey;
    /// The special font to use, such as "Triumph". If empty, uses the language's regular fonts.
    std::string fontKind;
    /// Font sizes by language. Values below 1 keep the text's default size.
    int32_t engFontSize = -1, tcFontSize = -1, scFontSize = -1, jpFontSize = -1;
    bool isBold = false;
    /// True if the template specifies a font that isn't one of the language's fonts.
    bool hasOwnFont = false;
    float defaultFontSize = 20;

public:
    static constexpr auto fields =
        Fields(Field("langKey", &UIText::langKey), Field("fontKind", &UIText::fontKind),
               Field("engFontSize", &UIText::engFontSize), Field("tcFontSize", &UIText::tcFontSize),
               Field("scFontSize", &UIText::scFontSize), Field("jpFontSize", &UIText::jpFontSize),
               Field("isBold", &UIText::isBold), host::Text::fields);
};

}  // namespace ruvo
