#pragma once

#include "definitions/def/Items.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The player's coins, gems and remaining invasions, each with a button that opens the shop.
class CommonCurrencyGroup : public host::Component {
public:
    void OnCreated() override;
    void OnEnabled() override;

private:
    void OpenShopOnClick(UIButton& button, Def::ShopContentType tab);
    void Refresh();

    host::Part<UIButton> btnCoin{this, "Coin"};
    host::Part<UIButton> btnGem{this, "Gem"};
    host::Part<UIButton> btnPvp{this, "PVP", host::Need::Optional};
    host::Part<host::RectTransform> iconCoin{this, "Coin/icon"};
    host::Part<host::RectTransform> iconGem{this, "Gem/icon"};
    host::Part<UIText> txtCoin{this, "Coin/UIText"};
    host::Part<UIText> txtGem{this, "Gem/UIText"};
    host::Part<host::Node> stars{this, "PVP/Star", host::Need::Optional};
    std::vector<host::Image*> pvpCount;
};

}  // namespace ruvo
