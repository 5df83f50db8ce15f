#pragma once

#include "creatures/inventory/InventoryPages.h"
#include "ui/screens/UIBaseView.h"
#include "ui/widgets/CommonButtons.h"

namespace ruvo {

/// A screen that lists the player's single-use breeding partners.
class OnceRuvoLayer : public UIBaseView {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;

private:
    void onSortingChanged(const RuvoList& sortedRuvos);

    host::Part<InventoryPartnerPage> ruvoPage{this, "Container/RuvoPage"};
    host::Part<host::Node> rectNoItem{this, "Container/NoItem"};
    host::Part<UIText> txtTotal{this, "RuvoCounter/Text"};
    host::Part<UIButton> btnSort{this, "BtnSort"};
    host::Part<CommonSortButtonDisplay> sortBtnDisplay{this, "BtnSort"};
};

}  // namespace ruvo
