#include "alliance/board/AllianceNoticeGridViewItem.h"

#include <algorithm>

#include "definitions/Icons.h"
#include "definitions/TimeTexts.h"

namespace ruvo {

namespace {

/// The speech bubble's height without text, and its distance from the top of the item.
constexpr float bubblePadding = 66, bubbleTop = 46;

void AnchorToSide(host::RectTransform& part, bool isleft) {
    const float side = isleft ? 0 : 1;
    const float distance = std::abs(part.AnchoredPosition().x);
    part.SetAnchors({side, part.AnchorMin().y}, {side, part.AnchorMax().y});
    part.SetPivot({side, part.Pivot().y});
    part.SetAnchoredPosition({isleft ? distance : -distance, part.AnchoredPosition().y});
}

}  // namespace

float AllianceNoticeGridViewItem::CalculateItemHeight(float textHeight) {
    constexpr float title = 150, gap = 20;
    return std::max(title, bubbleTop + textHeight + bubblePadding) + gap;
}

void AllianceNoticeGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    playerIcon = &Def::CreateGameCharacterGridViewItemCell(*rectPlayerIconLocator);
}

void AllianceNoticeGridViewItem::setContent(bool isleft, const AllianceProfile& speaker,
                                            const AllianceBoardComment& comment) {
    setRole(isleft);
    ShowName(speaker.Alias());
    playerIcon->setRuvoStaticData(speaker.DefaultPetID());
    const host::SpritePtr sticker = Def::EmojiToSprite(comment.content);
    contentImage->GetNode().SetActive(sticker != nullptr);
    imgContentBackground->GetNode().SetActive(sticker == nullptr);
    contentImage->SetSprite(sticker);
    if (sticker) return;
    txtContent->SetText(comment.content);
    timestamp = comment.timestamp;
    ShowAge();
    auto& text = txtContent->GetRectTransform();
    const float height = txtContent->PreferredHeight();
    text.SetSize({text.Width(), height});
    imgContentBackground->SetSize({imgContentBackground->Width(), height + bubblePadding});
}

void AllianceNoticeGridViewItem::ShowAge() {
    txtLeft->SetText(Def::GetLastLoginString(timestamp, "common/chat/now"));
}

void AllianceNoticeGridViewItem::ShowName(std::string_view name) {
    constexpr float edges = 24;
    txtTitle->SetText(name);
    // A long name may extend over the speech bubble.
    const float width = std::max(titleBackground->Width(), txtTitle->PreferredWidth() + edges);
    namePlate->SetSize({width, namePlate->Height()});
}

void AllianceNoticeGridViewItem::setRole(bool isleft) {
    AnchorToSide(*titleBackground, isleft);
    AnchorToSide(*namePlate, isleft);
    AnchorToSide(*imgContentBackground, isleft);
    AnchorToSide(contentImage->GetRectTransform(), isleft);
}

}  // namespace ruvo
