#pragma once

#include "definitions/rows/Dungeons.h"
#include "host/ui/Image.h"
#include "host/ui/LayoutGroup.h"
#include "ui/lists/VExpandableCell.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A list item for a dungeon level, showing the stars earned in it.
class SubDungeonGridViewItem : public UIBaseView {
public:
    /// The player's progress in the level.
    enum class State : int32_t { Lock = 0, Unclear = 1, Clear = 2, onceClear = 3 };

    void SetIndex(int value) { index = value; }
    using UIBaseView::SetData;
    /// Sets the displayed level. `mask` contains the earned stars as `Def::RewardMask` flags.
    void SetData(std::string_view title, State state, int32_t mask);
    UIButton& Button() const { return *button; }

private:
    int index = -1;

    host::Part<UIButton> button{this, ""};
    host::Part<host::Image> background{this, ""};
    host::Part<UIText> txtNumber{this, "Number"};
    host::Part<UIText> txtTitle{this, "Title"};
    host::Part<host::Node> star1{this, "Score/ImgStar/Image"};
    host::Part<host::Node> star2{this, "Score/ImgStar (1)/Image"};
    host::Part<host::Node> star3{this, "Score/ImgStar (2)/Image"};
    host::Part<host::Node> clear{this, "Clear"};
    host::Part<host::Image> imgLock{this, "Lock"};
};

namespace Def {

/// Returns the player's progress in a level. `State::Lock` means that the player can't enter the
/// level yet.
SubDungeonGridViewItem::State GetLevelState(const DungeonChapterData& chapter,
                                            const DungeonLevelData& level);

}  // namespace Def

/// A list item for a chapter, which expands to show the chapter's levels.
class DungeonGridViewItem : public VExpandableCell {
public:
    /// Returns the height of a chapter's expanded level list.
    static float GetContentHeight(const DungeonChapterData& chapter);

    void OnFrame() override;
    void reset() override;
    void Open() override;
    void OnContentOpenStart() override { ResetLevelPositions(); }
    void OnContentOpenComplete() override;
    void OnContentCloseStart() override;

    void setData(const DungeonChapterData& chapter);
    /// Plays the entrance animation after `delay` seconds.
    void OnShow(float delay);

private:
    SubDungeonGridViewItem& Level(int levelIndex);
    void ResetLevelPositions();

    /// The reusable list items for the chapter's levels. Only the first `count` items are visible.
    std::vector<host::Ref<SubDungeonGridViewItem>> levelItems;
    int count = 0;
    /// The chapter's closing time as a Unix timestamp in seconds, or -1 if no countdown is shown.
    int64_t targetTimeStamp = -1;

    host::Part<host::RectTransform> levelContainer{this, "SubContent/Container"};
    host::Part<host::LayoutElement> levelLayout{this, "SubContent"};
    host::Part<host::Node> border{this, "Edge"};
    host::Part<host::Node> content{this, "Content"};
    host::Part<host::Image> imgBg{this, "Content"};
    host::Part<UIText> textTitle{this, "Content/Title/Label"};
    host::Part<host::Node> rectTimeRemain{this, "Content/Border/TimeRemain"};
    host::Part<UIText> txtTimeRemain{this, "Content/Border/TimeRemain/UIText"};
};

}  // namespace ruvo
