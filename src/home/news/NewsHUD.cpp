#include "home/news/NewsHUD.h"

#include "base/Log.h"
#include "definitions/CCSpriteController.h"

namespace ruvo {

void NewLoopViewItem::SetData(const News& data) {
    pageImage->SetSprite(Service<CCSpriteController>().getSpriteByName_Lang(data.content));
}

void NewsHUD::OnCreated() {
    HUD::OnCreated();
    gridView->SetDelegates(*this);
    gridView->setScrollViewDelegate(this);
    slideControl->SetControlDelegate(this);
}

void NewsHUD::Show() {
    HUD::Show();
    auto& news = NewsManager::Instance();
    news.IsShowDidToday = true;
    news.ReloadNewsElement();
    dataSet = news.NewsList();
    Log::Info(std::to_string(dataSet.size()));

    OnSizeChanged();
    const bool hasNews = !dataSet.empty();
    slideControl->GetNode().SetActive(hasNews);
    gridView->GetNode().SetActive(hasNews);
    slideControl->InitSlideControl(static_cast<int>(dataSet.size()));
    slideControl->setTitle("");
    if (!hasNews) return;
    slideControl->SetDotEnable(0, true);
    gridView->reloadData(true);
}

void NewsHUD::OnSizeChanged() {
    // Spaces the pages so that only one is visible at a time, and centres the first and the last.
    const float freeWidth = gridView->getViewSize().x - gridView->CellSize().x;
    gridView->paddingSize = {2 * freeWidth, 0};
    gridView->cellStartOffset = {-freeWidth / 2, 0};
    gridView->cellEndOffset = {freeWidth / 2, 0};
}

GridViewItem& NewsHUD::gridViewDidCreateItem(GridView& grid, int index) {
    auto& cell = grid.AcquireCell<NewLoopViewItem>("Prefab/Cell/NewsLoopViewItem");
    if (index < numberOfItems(grid)) cell.SetData(dataSet[static_cast<std::size_t>(index)]);
    return cell;
}

void NewsHUD::gridViewItemDidClick(GridView& grid, GridViewItem&, int index, Vector2) {
    if (index >= numberOfItems(grid)) return;
    Executor::excute(dataSet[static_cast<std::size_t>(index)].action);
    Dismiss();
}

void NewsHUD::gridViewScrollEnd(GridView& grid) {
    slideControl->SetDotEnable(grid.currentScrollIndex(), true);
}

void NewsHUD::slideControlDidChanged(int page) {
    gridView->MoveToIndex(page);
    Log::Info("idx" + std::to_string(page));
}

}  // namespace ruvo
