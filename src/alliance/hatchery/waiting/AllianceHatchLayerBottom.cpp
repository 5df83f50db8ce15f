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
    RuvoManager& own = Me().Ruvos();
    const auto refresh = [this, &own] { Refresh(own.GetAllRuvo()); };
    ListenWhileEnabled(own.OnRuvoChanged, [refresh](const RuvoList&) { refresh(); });
    ListenWhileEnabled(Service<RuvoSortingManager>().NewListener(),
                       [this](const RuvoList& sorted) { Refresh(sorted); });
    refresh();
}

void AllianceHatchLayerBottom::Refresh(const RuvoList& sorted) {
    datasource.clear();
    std::ranges::copy_if(sorted, std::back_inserter(datasource),
                         [](const auto& ruvo) { return ruvo->Status() == RuvoStatus::kLocateEgg; });
    dragGridView->reloadData(true);
}

GridViewItem& AllianceHatchLayerBottom::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell = grid.TakeCell<GameEggGridViewItemCell>(eggTemplate);
    if (idx < numberOfItems(grid)) cell.SetData(datasource[idx]->FindEggRate());
    return cell;
}

void AllianceHatchLayerBottom::OnDragOutItem(DragDropGridView& grid, GridViewItem& cell) {
    if (cell.idx() >= numberOfItems(grid)) return grid.CancelDrag();
    if (!dragedOutItem) {
        dragedOutItem =
            host::CreateFromTemplate(eggTemplate, &GetNode()).Get<GameEggGridViewItemCell>();
        dragedOutItem->rectTransform().SetPivot(Vector2(0.5f));
        dragedOutItem->ActiveRaycasts(false);
    }
    dragedOutItem->GetNode().SetActive(true);
    dragedOutItem->SetData(datasource[cell.idx()]->FindEggRate());
    grid.setDropAreaOn(true);
}

void AllianceHatchLayerBottom::OnDragingItem(DragDropGridView&, const host::PointerPtr& pointer) {
    if (!dragedOutItem) return;
    const auto& own = *host::RectTransform::Of(&GetNode());
    dragedOutItem->rectTransform().SetAnchoredPosition(
        own.FromScreen(pointer->position, pointer->pressCamera.Get()));
}

void AllianceHatchLayerBottom::OnDropedItem(DragDropGridView& grid, GridViewItem& cell,
                                            OnDropArea* area) {
    grid.setDropAreaOn(false);
    if (dragedOutItem) dragedOutItem->GetNode().SetActive(false);
    if (area && cell.idx() < numberOfItems(grid)) {
        MyAlliance().Hatch(datasource[cell.idx()]->UID());
    }
}

}  // namespace ruvo
