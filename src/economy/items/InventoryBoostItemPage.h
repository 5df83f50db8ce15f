#pragma once

#include "battle/hud/BattleResultPopupItemGroup.h"
#include "player/model/ItemInstance.h"
#include "ui/lists/GridView.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// A list item that shows the name and description of an inventory item.
class BagItemCell : public BattleResultPopupGridViewItem {
public:
    void SetData(const ItemInstance& item);

private:
    host::Part<UIText> txtName{this, "Name"};
    host::Part<UIText> descriptionText{this, "Purpose"};
};

/// The inventory page that lists the player's items.
class InventoryBoostItemPage : public UIBaseView,
                               public IGridViewDataSourceDelegate,
                               public IGridViewDelegate {
public:
    void OnCreated() override;
    void Show() override;

    int numberOfItems(GridView&) override { return static_cast<int>(data.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;
    void gridViewItemDidClick(GridView& grid, GridViewItem& cell, int idx, Vector2) override;

private:
    host::Part<GridView> uiGridview{this, "Container/BoostItemPage/UI_GridView"};
    host::Part<host::Node> rectNoItem{this, "Container/NoItem"};
    ItemList data;
};

}  // namespace ruvo
