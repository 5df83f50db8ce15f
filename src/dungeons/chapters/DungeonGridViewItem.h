#pragma once

#include "definitions/rows/Dungeons.h"
#include "host/ui/Image.h"
#include "host/ui/LayoutGroup.h"
#include "ui/lists/VExpandableCell.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A list item for a level, with the stars that the player has earned.
class SubDungeonGridViewItem : public UIBaseView {
public:
    /// The player's progress in the level.
    enum class State : int32_t { Lock = 0, Unclear = 1, Clear = 2, onceClear = 3 };

    void SetIndex(int value) { index = value; }
    using UIBaseView::SetData;
    /// `mask` contains the earned stars as `Def::RewardMask` flags.
    void SetData(std::string_view title, State state, int32_t mask);
    UIButton& Button() const { return *button; }

private:
    int index = -1;

    host::Part<UIButton> button{this, ""};
    host::Part<host::Image> imgBar{this, ""};
    host::Part<UIText> txtNumber{this, "Number"};
    host::Part<UIText> txtTitle{this, "Title"};
    host::Part<host::Node> star1{this, "Score/ImgStar/Image"};
    host::Part<host::Node> star2{this, "Score/ImgStar (1)/Image"};
    host::Part<host::Node> star3{this, "Score/ImgStar (2)/Image"};
    host::Part<host::Node> clear{this, "Clear"};
    host::Part<host::Image> imgLock{this, "Lock"};
};

namespace Def {

/// Returns the player's progress in the level. The player can enter it unless the state is `Lock`.
SubDungeonGridViewItem::State GetLevelState(const DungeonChapterData& chapter,
                                            const DungeonLevelData& level);

}  // namespace Def

/// An expandable list item for a chapter. Its levels slide in when it is expanded.
class DungeonGridViewItem : public VExpandableCell {
public:
    /// Returns the height of the chapter's level list when expanded.
    static float GetContentHeight(const DungeonChapterData& chapter);

    void OnFrame() override;
    void reset() override;
    void Open() override;
    void OnContentOpenStart() override { ResetLevelPositions(); }
    void OnContentOpenComplete() override;
    void OnContentCloseStart() override;

    void setData(const DungeonChapterData& chapter);
    /// Scales the item up from zero after `delay` seconds.
    void OnShow(float delay);

private:
    SubDungeonGridViewItem& Level(int levelIndex);
    void ResetLevelPositions();

    /// The level items, reused when the cell shows another chapter. Items from index `count` on are
    /// hidden.
    std::vector<host::Ref<SubDungeonGridViewItem>> levels;
    int count = 0;
    /// The end time of the chapter in Unix seconds, or -1 if no countdown is shown.
    int64_t targetTimeStamp = -1;

    host::Part<host::RectTransform> levelArea{this, "SubContent/Container"};
    host::Part<host::LayoutElement> levelLayout{this, "SubContent"};
    host::Part<host::Node> edge{this, "Edge"};
    host::Part<host::Node> content{this, "Content"};
    host::Part<host::Image> imgBg{this, "Content"};
    host::Part<UIText> textTitle{this, "Content/Title/Label"};
    host::Part<host::Node> rectTimeRemain{this, "Content/Border/TimeRemain"};
    host::Part<UIText> txtTimeRemain{this, "Content/Border/TimeRemain/UIText"};
};

}  // namespace ruvo
