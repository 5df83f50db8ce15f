#pragma once

#include "creatures/model/Ruvo.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIText.h"

/// The parts of a `GameCharacterGridViewItemCell` that show eggs, captured creatures and items.
namespace ruvo {

/// The common interface of the cell parts.
class GameCharacterCellPart : public host::Component {
public:
    virtual void SetUnknown(bool value) = 0;
    virtual void SetGray(bool active) = 0;
    /// Shows or hides the selection frame, with a label in its corner. Has no effect on items.
    virtual void SetSelection(bool, std::string_view) {}
};

class GameCharacterGridViewItemCell_Egg : public GameCharacterCellPart {
public:
    /// `rate` is the egg's grade.
    void SetData(int32_t rate);
    /// Shows an unknown egg if `egg` is null.
    void SetData(const Ruvo* egg);
    void SetUnknown(bool value) override;
    void SetGray(bool active) override;
    void SetSelection(bool active, std::string_view text) override;
    void SetStatus(bool active, std::string_view text);

private:
    void Tint(host::Color color);

    host::Part<host::Node> imgSelect{this, "imgSelection"};
    host::Part<host::Image> icon{this, "Icon"};
    host::Part<host::Image> iconBG{this, "IconBg"};
    host::Part<host::Node> questionMark{this, "Question"};
    host::Part<host::Node> rectSelect{this, "Selection"};
    host::Part<UIText> txtSelection{this, "Selection/txtSelection"};
};

/// The part for captured creatures.
class GameCharacterGridViewItemCell_Jail : public GameCharacterCellPart {
public:
    /// Shows an unknown creature if `ruvo` is null.
    void SetData(const Ruvo* ruvo);
    /// `pid` is the species ID.
    void SetData(int32_t pid);
    void SetUnknown(bool value) override;
    void SetGray(bool active) override { imgGray->SetActive(active); }
    void SetSelection(bool active, std::string_view text) override;

private:
    void SetNature(Def::Nature nature);

    host::Part<host::Node> imgSelect{this, "imgSelection"};
    host::Part<host::Image> bg{this, "IconBg"};
    host::Part<host::Image> innerBg{this, "IconInnerBg"};
    host::Part<host::Image> icon{this, "Icon"};
    host::Part<host::Node> questionMark{this, "Question"};
    host::Part<host::Node> imgGray{this, "ImgGray"};
    host::Part<host::Node> rectSelect{this, "Selection"};
    host::Part<UIText> txtSelection{this, "Selection/txtSelection"};
};

class GameCharacterGridViewItemCell_Item : public GameCharacterCellPart {
public:
    void SetData(int32_t itemId);
    void SetUnknown(bool value) override;
    void SetGray(bool active) override;
    void setItemNameVisible(bool visible);

private:
    host::Part<host::Image> icon{this, "Icon"};
    host::Part<host::Image> iconBg{this, "IconBg"};
    host::Part<UIText> txtName{this, "Name/Text"};
};

}  // namespace ruvo
