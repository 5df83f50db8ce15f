#include "social/chat/StickerLayer.h"

#include "definitions/Icons.h"
#include "host/ui/Tweens.h"

namespace ruvo {

namespace {

constexpr int stickersPerPage = 8;
constexpr float scaleDuration = 0.3f;

}  // namespace

void StickerLayer::OnCreated() {
    UIBaseView::OnCreated();
    stickerGrid->SetDelegates(*this);
    stickerGrid->SetGridViewDragdelegate(this);
    stickerGrid->reloadData(true);
    slideControl->SetControlDelegate(this);
    UIBaseView::Hide();
}

void StickerLayer::Show() {
    // If the closing animation is still running, reopens the picker from its current scale.
    if (!GetNode().IsActive()) panel->transform.SetScale({0, 0, 1});
    UIBaseView::Show();
    host::StopTweens(*panel);
    host::Play(host::ScaleTo(*panel, Vector3(1), scaleDuration).InRealTime().Then([this] {
        stickerGrid->ScrollToTop();
    }));
    slideControl->InitSlideControl((numberOfItems(*stickerGrid) + stickersPerPage - 1) /
                                   stickersPerPage);
    OnAutoScrollEnd(currentPage);
}

void StickerLayer::Hide() {
    if (!IsRunning()) return UIBaseView::Hide();
    host::StopTweens(*panel);
    host::Play(host::ScaleTo(*panel, {0, 0, 1}, scaleDuration).InRealTime().Then([this] {
        UIBaseView::Hide();
    }));
}

void StickerLayer::OnDisabled() {
    // Prevents the picker from reappearing with its parent screen.
    UIBaseView::Hide();
}

void StickerLayer::MoveToPage(int page) {
    currentPage = page;
    stickerGrid->MoveToIndex(page * stickersPerPage / stickerGrid->RowCount());
}

void StickerLayer::OnAutoScrollEnd(int page) {
    currentPage = page;
    slideControl->SetDotEnable(page, true);
}

int StickerLayer::numberOfItems(GridView&) {
    return static_cast<int>(Def::EmojiCode.size());
}

GridViewItem& StickerLayer::gridViewDidCreateItem(GridView&, int index) {
    auto& cell = stickerGrid->AcquireCell<StickerGridViewItem>("Prefab/Cell/StickerGridViewItem");
    if (index < numberOfItems(*stickerGrid))
        cell.SetSprite(Def::EmojiToSprite(Def::EmojiCode[index]));
    return cell;
}

void StickerLayer::gridViewItemDidClick(GridView&, GridViewItem&, int index, Vector2) {
    if (index >= numberOfItems(*stickerGrid)) return;
    OnSelectedStickerEvent(std::string(Def::EmojiCode[index]));
    Hide();
}

void StickerLayer::gridViewOnEndDrag(GridView&) {
    const int page = std::max(0, stickerGrid->findNearestIndexByDragDirection()) / stickersPerPage;
    MoveToPage(page);
    OnAutoScrollEnd(page);
}

}  // namespace ruvo
