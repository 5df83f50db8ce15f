#include "economy/items/InventoryBoostItemPage.h"

#include "base/Text.h"
#include "battle/hud/BattleResultPopupItemGroup.h"
#include "creatures/SkillDetailHUD.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void InventoryBoostItemPage::OnCreated() {
    UIBaseView::OnCreated();
    uiGridview->FillFrom(*this, 3, {48, 28});
    uiGridview->cellStartOffset = {1, 0};
    uiGridview->cellEndOffset = {0, 40};
}

void InventoryBoostItemPage::Show() {
    UIBaseView::Show();
    data.clear();
    for (const auto& item : Service<ProfileManager>().Me().Inventory().GetAll()) {
        if (item->quantity > 0) data.push_back(*item);
    }
    rectNoItem->SetActive(data.empty());
    uiGridview->reloadData(true);
}

GridViewItem& InventoryBoostItemPage::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell =
        grid.TakeCell<BattleResultPopupGridViewItem>("Prefab/Cell/BattleResultPopupGridViewItem");
    if (idx < numberOfItems(grid)) {
        const ItemInstance& item = data[static_cast<std::size_t>(idx)];
        cell.SetData(item.id, item.quantity);
    }
    return cell;
}

void InventoryBoostItemPage::gridViewItemDidClick(GridView& grid, GridViewItem& cell, int idx,
                                                  Vector2) {
    if (idx >= numberOfItems(grid)) return;
    const int32_t id = data[static_cast<std::size_t>(idx)].id;
    Def::PushSkillDetailHud(cell.GetNode().Child(0),
                            LanguageMgr::getText(Format("common/item_desc/{0}", id)));
}

}  // namespace ruvo
