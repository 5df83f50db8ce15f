#pragma once

#include "definitions/def/Items.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Displays the player's coins, gems and remaining invasions.
class CommonCurrencyGroup : public host::Component {
public:
    void OnCreated() override;
    void OnEnabled() override;

private:
    void OpenShopOnClick(UIButton& button, Def::ShopContentType tab);
    void Refresh();

    host::Part<UIButton> btnCoin{this, "Coin"};
    host::Part<UIButton> btnGem{this, "Gem"};
    host::Part<UIButton> btnPvp{this, "PVP", host::Presence::Optional};
    host::Part<host::RectTransform> coinIcon{this, "Coin/icon"};
    host::Part<host::RectTransform> gemIcon{this, "Gem/icon"};
    host::Part<UIText> txtCoin{this, "Coin/UIText"};
    host::Part<UIText> txtGem{this, "Gem/UIText"};
    host::Part<host::Node> starContainer{this, "PVP/Star", host::Presence::Optional};
    std::vector<host::Image*> pvpCount;
};

}  // namespace ruvo
