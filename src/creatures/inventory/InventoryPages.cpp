#include "creatures/inventory/InventoryPages.h"

#include <algorithm>

#include "creatures/model/RuvoManager.h"
#include "creatures/model/RuvoSortingManager.h"
#include "player/model/ProfileManager.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

void InventorySellPageBase::OnCreated() {
    uiGridview->SetDelegates(*this);
}

void InventorySellPageBase::ClearSelection() {
    exileRuvoUID.clear();
    OnExileChange();
}

void InventorySellPageBase::ChangeData(RuvoList list) {
    ClearSelection();
    datasources = std::move(list);
    uiGridview->reloadData(false);
}

void InventorySellPageBase::SetActiveExile(bool active) {
    isExileMode = active;
    if (!active) ClearSelection();
    uiGridview->reloadData(false);
}

GridViewItem& InventorySellPageBase::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell =
        grid.AcquireCell<GameCharacterGridViewItemCell>("Prefab/Cell/CharacterGridViewItem");
    if (idx >= numberOfItems(grid)) return cell;
    const auto& ruvo = datasources[static_cast<std::size_t>(idx)];
    // Clears the selection of a reused cell, because selected cells don't show whether their
    // creature is on a team.
    cell.SetSelected(false, 0);
    ShowRuvo(cell, ruvo);
    UpdateSelection(cell, *ruvo);
    return cell;
}

void InventorySellPageBase::gridViewDidUpdateCell(GridView&, GridViewItem& cell, int idx, Vector2) {
    UpdateSelection(dynamic_cast<GameCharacterGridViewItemCell&>(cell),
                    *datasources.at(static_cast<std::size_t>(idx)));
}

void InventorySellPageBase::UpdateSelection(GameCharacterGridViewItemCell& cell,
                                            const Ruvo& ruvo) const {
    const auto selection = std::ranges::find(exileRuvoUID, ruvo.UID());
    const bool isSelected = selection != exileRuvoUID.end();
    if (!isSelected && !cell.IsSelect()) return;
    cell.SetSelected(isSelected, static_cast<int32_t>(selection - exileRuvoUID.begin()) + 1);
}

void InventorySellPageBase::gridViewItemDidClick(GridView& grid, GridViewItem&, int idx, Vector2) {
    if (idx >= numberOfItems(grid)) return;
    if (!isExileMode) return Open(idx);
    const Ruvo& ruvo = *datasources[static_cast<std::size_t>(idx)];
    if (std::erase(exileRuvoUID, ruvo.UID()) == 0 && CanRelease(ruvo) &&
        std::ssize(exileRuvoUID) < sellMaxCount) {
        exileRuvoUID.push_back(ruvo.UID());
    }
    OnExileChange();
}

void InventorySellPageBase::gridViewItemDidLongPress(GridView& grid, GridViewItem&, int idx) {
    if (idx < numberOfItems(grid)) Open(idx);
}

void InventorySellPageBase::Open(int idx) const {
    const auto* const screen = GetNode().GetInParents<UIBaseView>();
    if (!screen || !screen->Holder()) return;
    Def::PushCharacterInfoLayer(*screen->Holder(), datasources[static_cast<std::size_t>(idx)],
                                datasources, false);
}

void InventoryRuvoPage::ShowRuvo(GameCharacterGridViewItemCell& cell,
                                 const std::shared_ptr<Ruvo>& ruvo) {
    cell.setData(ruvo, Service<RuvoSortingManager>().LastOption(), false);
    if (IsExileMode()) {
        cell.SetActive(CanRelease(*ruvo));
        cell.ShowEggGrade();
    }
    // A kidnapped creature can still be on a team, but its cell only shows that it is kidnapped.
    if (!cell.IsKidnap()) cell.SetOnTeam(Me().Ruvos().IsOnTeam(ruvo->UID()));
}

bool InventoryRuvoPage::CanRelease(const Ruvo& ruvo) const {
    return Me().Ruvos().isEnable(ruvo.UID());
}

void InventoryEggPage::ShowRuvo(GameCharacterGridViewItemCell& cell,
                                const std::shared_ptr<Ruvo>& ruvo) {
    cell.SetEggData(ruvo.get());
    if (ruvo->Status() != RuvoStatus::kLocateHatch) return;
    cell.SetActive(false);
    cell.ChildEgg()->SetGray(true);
    cell.ChildEgg()->SetStatusLabel(true, LanguageMgr::getText("common/hatching"));
}

}  // namespace ruvo
