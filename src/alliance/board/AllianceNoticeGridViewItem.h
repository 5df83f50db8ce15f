#pragma once

#include "alliance/model/AllianceInfo.h"
#include "creatures/GameCharacterGridViewItemCell.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// A list item for a text or sticker comment on the notice board.
class AllianceNoticeGridViewItem : public GridViewItem {
public:
    void OnCreated() override;
    void OnFrame() override { UpdateAgeText(); }

    /// Shows a comment, left-aligned if `isleft` is true and right-aligned otherwise. The player's
    /// own comments belong on the right.
    void setContent(bool isleft, const AllianceProfile& speaker,
                    const AllianceBoardComment& comment);

    /// Returns the item height for a text comment, given the height of its text.
    static float CalculateItemHeight(float textHeight);
    static constexpr float stickerItemHeight = 190;

private:
    void SetAuthorName(std::string_view name);
    void setRole(bool isleft);
    void UpdateAgeText();

    /// When the comment was posted, as a Unix timestamp in seconds.
    int64_t timestamp = 0;

    host::Part<host::RectTransform> titleBackground{this, "Title"};
    host::Part<host::RectTransform> nameBackground{this, "Title/bg"};
    host::Part<UIText> txtTitle{this, "Title/bg/Text"};
    host::Part<host::RectTransform> rectPlayerIconLocator{this, "Title/PlayerIconLocator"};
    host::Part<host::RectTransform> imgContentBackground{this, "Bubble"};
    host::Part<UIText> txtContent{this, "Bubble/Text"};
    host::Part<UIText> txtLeft{this, "Bubble/Time"};
    host::Part<host::Image> contentImage{this, "Sticker"};
    host::Ref<GameCharacterGridViewItemCell> playerIcon;
};

}  // namespace ruvo
