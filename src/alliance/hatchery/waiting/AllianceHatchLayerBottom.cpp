#include "alliance/hatchery/waiting/AllianceHatchLayerBottom.h"

#include "alliance/AlliancePage.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/RuvoSortingManager.h"
#include "definitions/Icons.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

namespace {

constexpr std::string_view eggTemplate = "Prefab/Cell/EggGridViewItem";

}  // namespace

void GameEggGridViewItemCell::OnSizeChanged() {
    constexpr float refSizeX = 253;
    child->transform.SetScale(Vector3(rectTransform().Width() / refSizeX));
}

void GameEggGridViewItemCell::SetData(int32_t grade) {
    icon->SetSprite(Def::GetEggIcon(grade));
}

void AllianceHatchLayerBottom::OnCreated() {
    dragGridView->SetDelegates(*this);
    dragGridView->SetDropDelegate(this);
    dragGridView->setDropAreaOn(false);
}

void AllianceHatchLayerBottom::OnEnabled() {
    RuvoManager& ruvos = Me().Ruvos();
    const auto refresh = [this, &ruvos] { Refresh(ruvos.GetAllRuvo()); };
    ListenWhileEnabled(ruvos.OnRuvoChanged, [refresh](const RuvoList&) { refresh(); });
    ListenWhileEnabled(Service<RuvoSortingManager>().CreateSortedEvent(),
                       [this](const RuvoList& sortedRuvos) { Refresh(sortedRuvos); });
    refresh();
}

void AllianceHatchLayerBottom::Refresh(const RuvoList& ruvos) {
    datasource.clear();
    std::ranges::copy_if(ruvos, std::back_inserter(datasource),
                         [](const auto& ruvo) { return ruvo->Status() == RuvoStatus::kLocateEgg; });
    dragGridView->reloadData(true);
}

GridViewItem& AllianceHatchLayerBottom::gridViewDidCreateItem(GridView& grid, int index) {
    auto& cell = grid.AcquireCell<GameEggGridViewItemCell>(eggTemplate);
    if (index < numberOfItems(grid)) cell.SetData(datasource[index]->FindEggRate());
    return cell;
}

void AllianceHatchLayerBottom::OnDragOutItem(DragDropGridView& grid, GridViewItem& cell) {
    if (cell.GetIndex() >= numberOfItems(grid)) return grid.CancelDrag();
    if (!dragedOutItem) {
        dragedOutItem =
            host::CreateFromTemplate(eggTemplate, &GetNode()).Get<GameEggGridViewItemCell>();
        dragedOutItem->rectTransform().SetPivot(Vector2(0.5f));
        dragedOutItem->ActiveRaycasts(false);
    }
    dragedOutItem->GetNode().SetActive(true);
    dragedOutItem->SetData(datasource[cell.GetIndex()]->FindEggRate());
    grid.setDropAreaOn(true);
}

void AllianceHatchLayerBottom::OnDragingItem(DragDropGridView&, const host::PointerPtr& pointer) {
    if (!dragedOutItem) return;
    const auto& containerRect = *host::RectTransform::Of(&GetNode());
    dragedOutItem->rectTransform().SetAnchoredPosition(
        containerRect.ScreenToLocal(pointer->position, pointer->pressCamera.Get()));
}

void AllianceHatchLayerBottom::OnDropedItem(DragDropGridView& grid, GridViewItem& cell,
                                            OnDropArea* area) {
    grid.setDropAreaOn(false);
    if (dragedOutItem) dragedOutItem->GetNode().SetActive(false);
    if (area && cell.GetIndex() < numberOfItems(grid)) {
        MyAlliance().Hatch(datasource[cell.GetIndex()]->UID());
    }
}

}  // namespace ruvo
