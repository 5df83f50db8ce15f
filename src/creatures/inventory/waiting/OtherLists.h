#pragma once

#include "creatures/inventory/InventoryPages.h"
#include "ui/screens/UIBaseView.h"
#include "ui/widgets/CommonButtons.h"

/// Screens with a single list of creatures.
namespace ruvo {

/// All of the player's creatures, including breeding partners.
class GameCharacterListLayer : public UIBaseView {
public:
    void Show() override;

private:
    host::Part<InventoryRuvoPage> ruvoPage{this, "Container"};
};

/// A screen for releasing several creatures at once. Only shows creatures that are available.
class GameCharacterSellLayer : public UIBaseView {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;

private:
    void Sort();
    void onSortingChanged(const RuvoList& sorted);
    void RefreshTotal();
    void ShowSellConfirmation();

    host::Part<InventoryRuvoPage> ruvoPage{this, "Container"};
    host::Part<UIText> txtCounter{this, "Container/RuvoCounter/Text"};
    host::Part<UIButton> btnSell{this, "Container/BtnWithGlass"};
    host::Part<UIButton> btnSort{this, "BtnSort"};
    host::Part<CommonSortButtonDisplay> sortBtnDisplay{this, "BtnSort"};
    int32_t maxCount = 10;
};

}  // namespace ruvo
