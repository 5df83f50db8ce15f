#pragma once

#include "alliance/model/AllianceInfo.h"
#include "creatures/GameCharacterGridViewItemCell.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// A comment on the notice board, with who wrote it: words in a bubble, or a sticker.
class AllianceNoticeGridViewItem : public GridViewItem {
public:
    void OnCreated() override;
    void OnFrame() override { ShowAge(); }

    /// Own comments stand at the right.
    void setContent(bool isleft, const AllianceProfile& speaker,
                    const AllianceBoardComment& comment);

    /// The room for a text of this height, and for a sticker.
    static float HeightFor(float textHeight);
    static constexpr float stickerHeight = 190;

private:
    void ShowName(std::string_view name);
    void setRole(bool isleft);
    void ShowAge();

    /// When it was written, in Unix seconds.
    int64_t written = 0;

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
