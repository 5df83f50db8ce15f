#pragma once

#include "creatures/inventory/InventoryPages.h"
#include "ui/screens/UIBaseView.h"
#include "ui/widgets/CommonButtons.h"

/// Screens that show a single list of creatures.
namespace ruvo {

/// A screen that lists all of the player's creatures, including breeding partners.
class GameCharacterListLayer : public UIBaseView {
public:
    void Show() override;

private:
    host::Part<InventoryRuvoPage> ruvoPage{this, "Container"};
};

/// A screen for releasing multiple creatures at once. Excludes eggs, captives and creatures listed
/// on the market.
class GameCharacterSellLayer : public UIBaseView {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;

private:
    void ReloadRuvos();
    void onSortingChanged(const RuvoList& sortedRuvos);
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
