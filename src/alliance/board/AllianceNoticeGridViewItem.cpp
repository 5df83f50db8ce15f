#include "alliance/board/AllianceNoticeGridViewItem.h"

#include <algorithm>

#include "definitions/Icons.h"
#include "definitions/TimeTexts.h"

namespace ruvo {

namespace {

/// The speech bubble's height without text, and its distance from the top of the item.
constexpr float bubblePadding = 66, bubbleTop = 46;

void AnchorToSide(host::RectTransform& rect, bool isleft) {
    const float side = isleft ? 0 : 1;
    const float distance = std::abs(rect.AnchoredPosition().x);
    rect.SetAnchors({side, rect.AnchorMin().y}, {side, rect.AnchorMax().y});
    rect.SetPivot({side, rect.Pivot().y});
    rect.SetAnchoredPosition({isleft ? distance : -distance, rect.AnchoredPosition().y});
}

}  // namespace

float AllianceNoticeGridViewItem::CalculateItemHeight(float textHeight) {
    constexpr float title = 150, spacing = 20;
    return std::max(title, bubbleTop + textHeight + bubblePadding) + spacing;
}

void AllianceNoticeGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    playerIcon = &Def::CreateGameCharacterGridViewItemCell(*rectPlayerIconLocator);
}

void AllianceNoticeGridViewItem::setContent(bool isleft, const AllianceProfile& speaker,
                                            const AllianceBoardComment& comment) {
    setRole(isleft);
    SetAuthorName(speaker.Alias());
    playerIcon->setRuvoStaticData(speaker.DefaultPetID());
    const host::SpritePtr sticker = Def::EmojiToSprite(comment.content);
    contentImage->GetNode().SetActive(sticker != nullptr);
    imgContentBackground->GetNode().SetActive(sticker == nullptr);
    contentImage->SetSprite(sticker);
    if (sticker) return;
    txtContent->SetText(comment.content);
    timestamp = comment.timestamp;
    UpdateAgeText();
    auto& text = txtContent->GetRectTransform();
    const float height = txtContent->PreferredHeight();
    text.SetSize({text.Width(), height});
    imgContentBackground->SetSize({imgContentBackground->Width(), height + bubblePadding});
}

void AllianceNoticeGridViewItem::UpdateAgeText() {
    txtLeft->SetText(Def::GetLastLoginString(timestamp, "common/chat/now"));
}

void AllianceNoticeGridViewItem::SetAuthorName(std::string_view name) {
    constexpr float horizontalPadding = 24;
    txtTitle->SetText(name);
    // A long name may extend over the speech bubble.
    const float width =
        std::max(titleBackground->Width(), txtTitle->PreferredWidth() + horizontalPadding);
    nameBackground->SetSize({width, nameBackground->Height()});
}

void AllianceNoticeGridViewItem::setRole(bool isleft) {
    AnchorToSide(*titleBackground, isleft);
    AnchorToSide(*nameBackground, isleft);
    AnchorToSide(*imgContentBackground, isleft);
    AnchorToSide(contentImage->GetRectTransform(), isleft);
}

}  // namespace ruvo
