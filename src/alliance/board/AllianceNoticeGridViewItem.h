#pragma once

#include "alliance/model/AllianceInfo.h"
#include "creatures/GameCharacterGridViewItemCell.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// A list item for a comment on the notice board. It shows the author and either a speech bubble or
/// a sticker.
class AllianceNoticeGridViewItem : public GridViewItem {
public:
    void OnCreated() override;
    void OnFrame() override { ShowAge(); }

    /// Shows a comment. `isleft` should be false for the player's own comments.
    void setContent(bool isleft, const AllianceProfile& speaker,
                    const AllianceBoardComment& comment);

    /// Returns the item's height for a text comment. Stickers use `stickerHeight`.
    static float CalculateItemHeight(float textHeight);
    static constexpr float stickerHeight = 190;

private:
    void ShowName(std::string_view name);
    void setRole(bool isleft);
    void ShowAge();

    /// The comment's timestamp in Unix seconds.
    int64_t timestamp = 0;

    host::Part<host::RectTransform> titleBackground{this, "Title"};
    host::Part<host::RectTransform> namePlate{this, "Title/bg"};
    host::Part<UIText> txtTitle{this, "Title/bg/Text"};
    host::Part<host::RectTransform> rectPlayerIconLocator{this, "Title/PlayerIconLocator"};
    host::Part<host::RectTransform> imgContentBackground{this, "Bubble"};
    host::Part<UIText> txtContent{this, "Bubble/Text"};
    host::Part<UIText> txtLeft{this, "Bubble/Time"};
    host::Part<host::Image> contentImage{this, "Sticker"};
    host::Ref<GameCharacterGridViewItemCell> playerIcon;
};

}  // namespace ruvo
