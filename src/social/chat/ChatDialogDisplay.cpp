#include "social/chat/ChatDialogDisplay.h"

#include <algorithm>

#include "definitions/Icons.h"

namespace ruvo {

namespace {

/// Anchors `part` to the left edge if `side` is 0, or to the right edge if it is 1.
void AnchorTo(host::RectTransform& part, float side, float height, float distance) {
    part.SetAnchors({side, height}, {side, height});
    part.SetPivot({side, height});
    part.SetAnchoredPosition({distance, 0});
}

}  // namespace

void ChatDialogDisplay::SetContent(bool isOwn, std::string_view from, std::string_view content) {
    const host::SpritePtr sticker = Def::EmojiToSprite(content);
    SetSide(isOwn);
    txtTitle->SetText(from);
    txtContent->SetText(content);
    txtContent->GetNode().SetActive(!sticker);
    imgDiaglogBackground->GetNode().SetActive(!sticker);
    imageArrow->GetNode().SetActive(!sticker);
    contentImage->GetNode().SetActive(sticker != nullptr);
    if (sticker) {
        contentImage->SetSprite(sticker);
        const float height = contentImage->GetRectTransform().Height();
        contentContainer->SetSize({contentContainer->Width(), height});
    } else {
        FitBubble();
    }
}

void ChatDialogDisplay::SetSide(bool isOwn) {
    const float side = isOwn ? 1 : 0;
    const auto align = isOwn ? host::Text::Align::Right : host::Text::Align::Left;
    txtTitle->SetAlign(align);
    txtContent->SetAlign(align);
    AnchorTo(imgDiaglogBackground->GetRectTransform(), side, 1, 0);
    AnchorTo(contentImage->GetRectTransform(), side, 1, 0);
    AnchorTo(txtContent->GetRectTransform(), side, 0.5f, isOwn ? -padding.x : padding.x);
    imageArrow->GetNode().transform.SetScale({isOwn ? -1 : 1, 1, 1});
}

void ChatDialogDisplay::FitBubble() {
    constexpr float aboveAndBelow = 20;
    host::RectTransform& words = txtContent->GetRectTransform();
    const float width = std::min(txtContent->PreferredWidth(), words.Width());
    const float height = txtContent->PreferredHeight();
    words.SetSize({words.Width(), height});
    imgDiaglogBackground->GetRectTransform().SetSize(
        {width + 2 * padding.x, height + aboveAndBelow});
    contentContainer->SetSize({contentContainer->Width(), height + aboveAndBelow});
}

}  // namespace ruvo
