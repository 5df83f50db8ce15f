#include "social/chat/ChatDialogDisplay.h"

#include <algorithm>

#include "definitions/Icons.h"

namespace ruvo {

namespace {

/// Anchors `rect` to the left edge if `side` is 0, or to the right edge if it is 1.
void AnchorToSide(host::RectTransform& rect, float side, float height, float distance) {
    rect.SetAnchors({side, height}, {side, height});
    rect.SetPivot({side, height});
    rect.SetAnchoredPosition({distance, 0});
}

}  // namespace

void ChatDialogDisplay::SetContent(bool isOwn, std::string_view from, std::string_view content) {
    const host::SpritePtr sticker = Def::EmojiToSprite(content);
    AlignBubble(isOwn);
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
        ResizeBubble();
    }
}

void ChatDialogDisplay::AlignBubble(bool isOwn) {
    const float side = isOwn ? 1 : 0;
    const auto align = isOwn ? host::Text::Alignment::Right : host::Text::Alignment::Left;
    txtTitle->SetAlignment(align);
    txtContent->SetAlignment(align);
    AnchorToSide(imgDiaglogBackground->GetRectTransform(), side, 1, 0);
    AnchorToSide(contentImage->GetRectTransform(), side, 1, 0);
    AnchorToSide(txtContent->GetRectTransform(), side, 0.5f, isOwn ? -padding.x : padding.x);
    imageArrow->GetNode().transform.SetScale({isOwn ? -1 : 1, 1, 1});
}

void ChatDialogDisplay::ResizeBubble() {
    constexpr float verticalPadding = 20;
    host::RectTransform& textRect = txtContent->GetRectTransform();
    const float width = std::min(txtContent->PreferredWidth(), textRect.Width());
    const float height = txtContent->PreferredHeight();
    textRect.SetSize({textRect.Width(), height});
    imgDiaglogBackground->GetRectTransform().SetSize(
        {width + 2 * padding.x, height + verticalPadding});
    contentContainer->SetSize({contentContainer->Width(), height + verticalPadding});
}

}  // namespace ruvo
