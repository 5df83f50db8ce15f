#pragma once

#include "creatures/inventory/InventoryPages.h"
#include "ui/screens/UIBaseView.h"
#include "ui/widgets/CommonButtons.h"

/// Screens with a single list of creatures.
namespace ruvo {

/// Everybody whom the player has, guests too.
class GameCharacterListLayer : public UIBaseView {
public:
    void Show() override;

private:
    host::Part<InventoryRuvoPage> ruvoPage{this, "Container"};
};

/// Free creatures, to be released many at once.
class GameCharacterSellLayer : public UIBaseView {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;

private:
    void Sort();
    void onSortingChanged(const RuvoList& sorted);
    void RefreshTotal();
    void Ask();

    host::Part<InventoryRuvoPage> ruvoPage{this, "Container"};
    host::Part<UIText> txtCounter{this, "Container/RuvoCounter/Text"};
    host::Part<UIButton> btnSell{this, "Container/BtnWithGlass"};
    host::Part<UIButton> btnSort{this, "BtnSort"};
    host::Part<CommonSortButtonDisplay> sortBtnDisplay{this, "BtnSort"};
    int32_t maxCount = 10;
};

}  // namespace ruvo
