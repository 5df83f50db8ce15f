#include "ui/screens/UIText.h"

#include "base/Services.h"
#include "ui/effects/OutlinePlus.h"

namespace ruvo {

void UIText::OnCreated() {
    defaultFontSize = FontSize();
    constexpr Vector2 defaultDistance(1, -1);
    auto* const outline = GetNode().Get<UIExtension::OutlinePlus>();
    // Thickens the default outline. A distance set by the template is kept.
    if (outline && outline->EffectDistance() == defaultDistance) {
        outline->SetEffectDistance({2, -2});
    }
    using host::FontStyle;
    if (GetFontStyle() == FontStyle::Bold || GetFontStyle() == FontStyle::BoldItalic) {
        isBold = true;
        SetFontStyle(GetFontStyle() == FontStyle::Bold ? FontStyle::Normal : FontStyle::Italic);
    }
    auto& language = Service<LanguageMgr>();
    const host::FontPtr& font = GetFont();
    hasCustomFont = specialFontName.empty() && font != host::FindFont() &&
                    font != language.getFontByStyle(true) && font != language.getFontByStyle(false);
    Listen(language.OnLanguageChanged,
           [this](LanguageMgr::LanguageType type) { SetLanguage(type); });
    SetLanguage(language.getLanguage());
}

void UIText::SetTextKey(std::string key) {
    langKey = std::move(key);
    ApplyLanguage();
}

void UIText::SetLanguage(LanguageMgr::LanguageType type) {
    ApplyFontSize(type);
    ApplyLanguage();
}

void UIText::ApplyFontSize(LanguageMgr::LanguageType type) {
    using enum LanguageMgr::LanguageType;
    const int32_t size = type == LANG_TC   ? tcFontSize
                         : type == LANG_SC ? scFontSize
                         : type == LANG_JP ? jpFontSize
                                           : engFontSize;
    SetFontSize(size < 1 ? defaultFontSize : static_cast<float>(size));
}

void UIText::ApplyLanguage() {
    if (!langKey.empty()) SetText(LanguageMgr::getText(langKey));
    if (hasCustomFont) return;
    const auto& language = Service<LanguageMgr>();
    const host::FontPtr font = specialFontName.empty() ? language.getFontByStyle(isBold)
                                                       : language.getSpecialFont(specialFontName);
    if (font && font->Name() != GetFont()->Name()) SetFont(font);
}

}  // namespace ruvo
