#pragma once

#include "creatures/model/Ruvo.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIText.h"

/// The parts of a `GameCharacterGridViewItemCell` that show other things than free creatures.
namespace ruvo {

/// What the cell asks of whichever part it shows.
class GameCharacterCellKind : public host::Component {
public:
    virtual void SetUnknown(bool value) = 0;
    virtual void SetGray(bool active) = 0;
    /// The word or number at the corner. Items have none.
    virtual void SetSelection(bool, std::string_view) {}
};

class GameCharacterGridViewItemCell_Egg : public GameCharacterCellKind {
public:
    /// By the grade.
    void SetData(int32_t rate);
    /// None is unknown.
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
    host::Part<host::Node> question{this, "Question"};
    host::Part<host::Node> rectSelect{this, "Selection"};
    host::Part<UIText> txtSelection{this, "Selection/txtSelection"};
};

/// A captured creature.
class GameCharacterGridViewItemCell_Jail : public GameCharacterCellKind {
public:
    /// None is unknown.
    void SetData(const Ruvo* ruvo);
    /// By the species.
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
    host::Part<host::Node> question{this, "Question"};
    host::Part<host::Node> imgGray{this, "ImgGray"};
    host::Part<host::Node> rectSelect{this, "Selection"};
    host::Part<UIText> txtSelection{this, "Selection/txtSelection"};
};

class GameCharacterGridViewItemCell_Item : public GameCharacterCellKind {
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
