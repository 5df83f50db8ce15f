#pragma once

#include "definitions/rows/Dungeons.h"
#include "host/ui/Image.h"
#include "host/ui/LayoutGroup.h"
#include "ui/lists/VExpandableCell.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A level of a chapter, with the stars that the player has earned there.
class SubDungeonGridViewItem : public UIBaseView {
public:
    /// How far the player is with it.
    enum class State : int32_t { Lock = 0, Unclear = 1, Clear = 2, onceClear = 3 };

    void SetIdx(int value) { idx = value; }
    using UIBaseView::SetData;
    /// The stars that show follow from the mask.
    void SetData(std::string_view title, State state, int32_t mask);
    UIButton& Button() const { return *button; }

private:
    int idx = -1;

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

/// By what the player has won; only a locked one can't be entered.
SubDungeonGridViewItem::State StateOf(const DungeonChapterData& chapter,
                                      const DungeonLevelData& level);

}  // namespace Def

/// A chapter. Its levels slide in when it opens.
class DungeonGridViewItem : public VExpandableCell {
public:
    /// How much the levels need below the chapter.
    static float ContentHeight(const DungeonChapterData& chapter);

    void OnFrame() override;
    void reset() override;
    void Open() override;
    void OnContentOpenStart() override { PutLevelsAside(); }
    void OnContentOpenComplete() override;
    void OnContentCloseStart() override;

    void setData(const DungeonChapterData& chapter);
    /// Lets the chapter grow into its place.
    void OnShow(float delay);

private:
    SubDungeonGridViewItem& Level(int place);
    void PutLevelsAside();

    /// Those beyond the count wait for a longer chapter.
    std::vector<host::Ref<SubDungeonGridViewItem>> levels;
    int count = 0;
    /// When the chapter ends, or -1 when nobody needs to know.
    int64_t targetTimeStamp = -1;

    host::Part<host::RectTransform> levelArea{this, "SubContent/Container"};
    host::Part<host::LayoutElement> levelSpace{this, "SubContent"};
    host::Part<host::Node> edge{this, "Edge"};
    host::Part<host::Node> content{this, "Content"};
    host::Part<host::Image> imgBg{this, "Content"};
    host::Part<UIText> textTitle{this, "Content/Title/Label"};
    host::Part<host::Node> rectTimeRemain{this, "Content/Border/TimeRemain"};
    host::Part<UIText> txtTimeRemain{this, "Content/Border/TimeRemain/UIText"};
};

}  // namespace ruvo
