#pragma once

#include "creatures/model/Ruvo.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIText.h"

/// The parts of a `GameCharacterGridViewItemCell` that show other things than free creatures.
namespace ruvo {

class GameCharacterGridViewItemCell_Egg : public host::Component {
public:
    /// By the grade.
    void SetData(int32_t rate);
    /// None is unknown.
    void SetData(const Ruvo* egg);
    void SetUnknown(bool value);
    void SetGray(bool active);
    void SetStatus(bool active, std::string_view text);

private:
    host::Part<host::Image> icon{this, "Icon"};
    host::Part<host::Image> iconBG{this, "IconBg"};
    host::Part<host::Node> question{this, "Question"};
    host::Part<host::Node> rectSelect{this, "Selection"};
    host::Part<UIText> txtSelection{this, "Selection/txtSelection"};
};

/// A captured creature.
class GameCharacterGridViewItemCell_Jail : public host::Component {
public:
    /// None is unknown.
    void SetData(const Ruvo* ruvo);
    /// By the species.
    void SetData(int32_t pid);
    void SetUnknown(bool value);
    void SetGray(bool active) { imgGray->SetActive(active); }
    void SetSelection(bool active, std::string_view text);

private:
    void SetNature(Def::Nature nature);

    host::Part<host::Image> bg{this, "IconBg"};
    host::Part<host::Image> innerBg{this, "IconInnerBg"};
    host::Part<host::Image> icon{this, "Icon"};
    host::Part<host::Node> imgGray{this, "ImgGray"};
    host::Part<host::Node> rectSelect{this, "Selection"};
    host::Part<UIText> txtSelection{this, "Selection/txtSelection"};
};

class GameCharacterGridViewItemCell_Item : public host::Component {
public:
    void SetData(int32_t itemId);
    void SetUnknown(bool value);
    void SetGray(bool active);
    void setItemNameVisible(bool visible);

private:
    host::Part<host::Image> icon{this, "Icon"};
    host::Part<host::Image> iconBg{this, "IconBg"};
    host::Part<UIText> txtName{this, "Name/Text"};
};

}  // namespace ruvo
