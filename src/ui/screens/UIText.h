#pragma once

#include "definitions/LanguageMgr.h"
#include "host/ui/Text.h"

namespace ruvo {

/// A text in the player's language. It follows the language's fonts and sizes; bold ones are set in
/// its font for titles.
class UIText : public host::Text {
public:
    void OnCreated() override;

    /// Shows the text of another key, also after a change of language.
    void SetLangKey(std::string key);

private:
    void Follow(LanguageMgr::LanguageType type);
    void ApplyFontSize(LanguageMgr::LanguageType type);
    void ApplyLanguage();

    std::string langKey;
    /// The kind of font that it takes from its language, such as "Triumph", unless the usual ones.
    std::string fontKind;
    /// Below 1 the text keeps its own size.
    int32_t engFontSize = -1, tcFontSize = -1, scFontSize = -1, jpFontSize = -1;
    bool isBold = false;
    /// Whether its template names a font that no language has.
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
