#pragma once

#include "creatures/GameCharacterGridViewItemCell.h"
#include "ui/screens/UIObject.h"

namespace ruvo {

/// A reward that the player has already received, receives now, or can receive later.
class UIImageText : public UIObject {
public:
    enum class Display : int32_t { GOT = 0, GET = 1, NOT_YET = 2 };

    void OnCreated() override;

    /// A `quantity` of 0 isn't shown.
    void SetSprite(int32_t itemId, int32_t quantity);
    void ChangeDisplay(Display display);

private:
    host::Ref<GameCharacterGridViewItemCell> icon;
    host::Part<host::RectTransform> locator{this, "IconLocator"};
    host::Part<host::CanvasGroup> iconAlpha{this, "IconLocator"};
    host::Part<UIText> mQuantity{this, "txtCount"};
    host::Part<host::Node> txtGot{this, "txtGot"};
    host::Part<host::Node> imgGet{this, "imgGet"};
    host::Part<host::Image> imgBg{this, "BG"};
};

}  // namespace ruvo
