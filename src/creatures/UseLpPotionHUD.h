#pragma once

#include <array>

#include "creatures/GameCharacterGridViewItemCell.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A potion: how many there are, and a button to use or to buy one.
class UseLpPotionHUDItemCell : public host::Component {
public:
    void OnCreated() override;

    /// `presents` are there whatever the player owns.
    void SetData(int32_t newItemId, int32_t newPresents = 0);

    std::function<void(int32_t itemId)> onClickUse;

private:
    void RefreshView();

    host::Part<host::RectTransform> itemLocator{this, "ItemLocator"};
    host::Part<UIText> txtCount{this, "UIText"};
    host::Part<UIButton> btn{this, "Btn"};
    host::Part<UIText> txtBtn{this, "Btn/Label"};
    host::Ref<GameCharacterGridViewItemCell> item;
    int32_t itemId = -1, presents = 0;
};

/// Gives a creature its life points back.
class UseLpPotionHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::UseLpPotionHUD;
    static constexpr DataKey<std::string> kRuvoUid{"kRuvoUid"};
    /// What it tells when it has led to the shop.
    static constexpr int32_t wentShopping = -1;

    void OnCreated() override;
    void setData(const Dictionary& datas) override;
    void Show() override;

private:
    void RefreshView();
    /// The first potion is a present for those who learn about it.
    bool IsLesson() const;
    void OnClickUse(int32_t itemId);
    void SendUse(int32_t itemId) const;

    std::array<host::Part<UseLpPotionHUDItemCell>, 2> itemCell{
        {{this, "Bg/Content/ItemList/Item"}, {this, "Bg/Content/ItemList/Item (1)"}}};
    std::string ruvoUid;
};

namespace Def {

/// Offers the creature its potions. None when the template is missing.
ruvo::UseLpPotionHUD* PushUseLpPotionHUD(const Ruvo& ruvo);

}  // namespace Def

}  // namespace ruvo
