#pragma once

#include "creatures/GameCharacterGridViewItemCell.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A confirmation popup for using an item. Raises `OnAlertButtonDidClickEvent` with the clicked
/// `Button`.
class UseItemHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::UseItemHUD;
    static constexpr DataKey<int32_t> kItemId{"kItemId"};

    enum Button : int32_t { Shop = 1, Use = 2, Close = 3 };

    void OnCreated() override;
    void setData(const Dictionary& datas) override;
    void Show() override;

private:
    int32_t currentItemId = 0;
    host::Ref<GameCharacterGridViewItemCell> item;

    host::Part<host::RectTransform> imgIcon{this, "Bg/LayoutGroup/imgIcon"};
    host::Part<UIText> txtTitle{this, "Bg/TitleBG/Title"};
    host::Part<UIText> itemDescriptionText{this, "Bg/LayoutGroup/txtPurpose"};
    host::Part<UIText> messageText{this, "Bg/LayoutGroup/txtDiscription"};
    host::Part<host::Node> countGroup{this, "Bg/LayoutGroup/CountGroup"};
    host::Part<UIText> txtCurrent{this, "Bg/LayoutGroup/CountGroup/txtCurrent"};
    host::Part<UIText> remainingCountText{this, "Bg/LayoutGroup/CountGroup/txtAfter"};
    host::Part<UIButton> btnConfirm{this, "Bg/Buttons/BtnConfirm"};
    host::Part<UIButton> btnShop{this, "Bg/Buttons/BtnShop"};
    host::Part<UIButton> btnClose{this, "Bg/BtnCloseHUD"};
};

}  // namespace ruvo
