#pragma once

#include "creatures/inventory/InventoryPages.h"
#include "host/ui/Selectable.h"
#include "ui/screens/UIBaseView.h"
#include "ui/widgets/CommonButtons.h"

namespace ruvo {

/// The inventory screen, which displays the player's creatures, eggs and breeding partners.
class Inventorylayer : public UIBaseView {
public:
    enum class ContentMode : int32_t { Ruvos = 0, Eggs = 1, Slaves = 2 };

    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;

    void ChangeTab(ContentMode mode);
    /// Enters or exits release mode, in which players select the creatures to release.
    void SetActiveSell(bool active);

private:
    InventorySellPageBase& Page() const;
    void RefreshViewByMode();
    void onSortingChanged(const RuvoList& sortedRuvos);
    void OnExileListChanged();
    void OnConfirmSell();
    void RefreshTotal();

    host::Part<host::Toggle> tgRuvo{this, "Tabs/TgRuvo"};
    host::Part<host::Toggle> tgEgg{this, "Tabs/TgEgg"};
    host::Part<host::Toggle> tgSlave{this, "Tabs/TgSlave"};
    host::Part<InventoryRuvoPage> ruvoPage{this, "Container/RuvoPage"};
    host::Part<InventoryEggPage> eggPage{this, "Container/EggPage"};
    host::Part<InventoryPartnerPage> slavePage{this, "Container/SlavePage"};
    host::Part<UIText> txtInventoryCount{this, "RuvoCounter/Text"};
    host::Part<host::Node> actions{this, "Actions"};
    host::Part<UIButton> btnSort{this, "Actions/Buttons/BtnSort"};
    host::Part<CommonSortButtonDisplay> sortBtnDisplay{this, "Actions/Buttons/BtnSort"};
    host::Part<UIButton> btnSell{this, "Actions/Buttons/btnSell"};
    host::Part<UIButton> btnCancel{this, "Actions/Buttons/btnCancel"};

    ContentMode currentMode = ContentMode::Ruvos;
    bool sellMode = false;
};

}  // namespace ruvo
