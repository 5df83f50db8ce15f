#pragma once

#include <array>

#include "creatures/GameCharacterGridViewItemCell.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Displays a potion and the available quantity, with a button to use or buy one.
class UseLpPotionHUDItemCell : public host::Component {
public:
    void OnCreated() override;

    /// Sets the potion to display. The available quantity is at least `freePotionCount`, even if
    /// the player owns fewer.
    void SetData(int32_t itemId, int32_t freePotionCount = 0);

    std::function<void(int32_t itemId)> onClickUse;

private:
    void RefreshView();

    host::Part<host::RectTransform> itemAnchor{this, "ItemLocator"};
    host::Part<UIText> txtCount{this, "UIText"};
    host::Part<UIButton> useButton{this, "Btn"};
    host::Part<UIText> useButtonText{this, "Btn/Label"};
    host::Ref<GameCharacterGridViewItemCell> item;
    int32_t itemId = -1, freePotionCount = 0;
};

/// A popup for restoring a creature's life points with potions.
class UseLpPotionHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::UseLpPotionHUD;
    static constexpr DataKey<std::string> kRuvoUid{"kRuvoUid"};
    /// The button ID reported by `OnAlertButtonDidClickEvent` when the player opens the shop.
    static constexpr int32_t shopButtonId = -1;

    void OnCreated() override;
    void setData(const Dictionary& datas) override;
    void Show() override;

private:
    void RefreshView();
    /// Returns true during the potion tutorial, in which the first potion is free.
    bool IsInTutorial() const;
    void OnClickUse(int32_t itemId);
    void SendUseRequest(int32_t itemId) const;

    std::array<host::Part<UseLpPotionHUDItemCell>, 2> itemCell{
        {{this, "Bg/Content/ItemList/Item"}, {this, "Bg/Content/ItemList/Item (1)"}}};
    std::string ruvoUid;
};

namespace Def {

/// Opens the potion popup for a creature. Returns null if the template is missing.
ruvo::UseLpPotionHUD* PushUseLpPotionHUD(const Ruvo& ruvo);

}  // namespace Def

}  // namespace ruvo
