#include "economy/items/InventoryBoostItemPage.h"

#include "creatures/SkillDetailHUD.h"
#include "definitions/Names.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void BagItemCell::SetData(const ItemInstance& item) {
    BattleResultPopupGridViewItem::SetData(item.id, item.quantity);
    // The name is shown in the row instead, where there is more room.
    GetNode().GetInChildren<GameCharacterGridViewItemCell>()->ChildItem()->setItemNameVisible(
        false);
    txtName->SetText(Def::GetItemName(item.id));
    descriptionText->SetText(Def::GetItemDescription(item.id));
}

void InventoryBoostItemPage::OnCreated() {
    UIBaseView::OnCreated();
    uiGridview->SetDelegates(*this);
}

void InventoryBoostItemPage::Show() {
    UIBaseView::Show();
    data.clear();
    for (const auto& item : Me().Inventory().GetAll()) {
        if (item->quantity > 0) data.push_back(*item);
    }
    rectNoItem->SetActive(data.empty());
    uiGridview->reloadData(true);
}

GridViewItem& InventoryBoostItemPage::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell = grid.AcquireCell<BagItemCell>("Prefab/Cell/BagItemCell");
    if (idx < numberOfItems(grid)) cell.SetData(data[static_cast<std::size_t>(idx)]);
    return cell;
}

void InventoryBoostItemPage::gridViewItemDidClick(GridView& grid, GridViewItem& cell, int idx,
                                                  Vector2) {
    if (idx >= numberOfItems(grid)) return;
    Def::PushSkillDetailHud(cell.GetNode().Child(0),
                            Def::GetItemDescription(data[static_cast<std::size_t>(idx)].id));
}

}  // namespace ruvo
