#pragma once

#include "creatures/GameCharacterGridViewItemCell.h"
#include "ui/screens/UIObject.h"

namespace ruvo {

/// Displays a reward and its status: already received, just received, or not yet available.
class UIImageText : public UIObject {
public:
    enum class Display : int32_t { RECEIVED = 0, JUST_RECEIVED = 1, NOT_YET = 2 };

    void OnCreated() override;

    /// Shows an item and its quantity, or only an "x" if the quantity is 0.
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
