#pragma once

#include "creatures/model/Ruvo.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIText.h"

/// Views that show eggs, captives and items inside a `GameCharacterGridViewItemCell`.
namespace ruvo {

/// Base class for the views that show an egg, a captive or an item in a grid cell.
class GameCharacterCellPart : public host::Component {
public:
    virtual void SetUnknown(bool value) = 0;
    virtual void SetGray(bool active) = 0;
    /// Shows or hides the selection frame and its label. Does nothing for items.
    virtual void SetSelected(bool, std::string_view) {}
};

class GameCharacterGridViewItemCell_Egg : public GameCharacterCellPart {
public:
    /// Shows an egg of the given grade.
    void SetData(int32_t rate);
    /// Shows an egg, or a placeholder if `egg` is null.
    void SetData(const Ruvo* egg);
    void SetUnknown(bool value) override;
    void SetGray(bool active) override;
    void SetSelected(bool active, std::string_view text) override;
    void SetStatusLabel(bool active, std::string_view text);

private:
    void SetTint(host::Color color);

    host::Part<host::Node> imgSelect{this, "imgSelection"};
    host::Part<host::Image> icon{this, "Icon"};
    host::Part<host::Image> iconBG{this, "IconBg"};
    host::Part<host::Node> questionMark{this, "Question"};
    host::Part<host::Node> rectSelect{this, "Selection"};
    host::Part<UIText> txtSelection{this, "Selection/txtSelection"};
};

/// Displays a captive or a breeding partner in a grid cell.
class GameCharacterGridViewItemCell_Jail : public GameCharacterCellPart {
public:
    /// Shows a creature, or a placeholder if `ruvo` is null.
    void SetData(const Ruvo* ruvo);
    void SetData(int32_t speciesId);
    void SetUnknown(bool value) override;
    void SetGray(bool active) override { imgGray->SetActive(active); }
    void SetSelected(bool active, std::string_view text) override;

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
    void setItemNameVisible(bool isVisible);

private:
    host::Part<host::Image> icon{this, "Icon"};
    host::Part<host::Image> iconBg{this, "IconBg"};
    host::Part<UIText> txtName{this, "Name/Text"};
};

}  // namespace ruvo
