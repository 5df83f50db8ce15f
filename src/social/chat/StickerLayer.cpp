#include "social/chat/StickerLayer.h"

#include "definitions/Icons.h"
#include "host/ui/Tweens.h"

namespace ruvo {

namespace {

constexpr int stickersPerPage = 8;
constexpr float stickerFrameSeconds = 0.3f;

}  // namespace

void StickerLayer::OnCreated() {
    UIBaseView::OnCreated();
    grid->SetDelegates(*this);
    grid->SetGridViewDragdelegate(this);
    grid->reloadData(true);
    slideControl->SetControlDelegate(this);
    UIBaseView::Hide();
}

void StickerLayer::Show() {
    // If the closing animation is still running, reopens the picker from its current scale.
    if (!GetNode().IsActive()) frame->transform.SetScale({0, 0, 1});
    UIBaseView::Show();
    host::StopTweens(*frame);
    host::Play(host::ScaleTo(*frame, Vector3(1), stickerFrameSeconds).InRealTime().Then([this] {
        grid->ScrollToTop();
    }));
    slideControl->InitSlideControl((numberOfItems(*grid) + stickersPerPage - 1) / stickersPerPage);
    OnAutoScrollEnd(currentPage);
}

void StickerLayer::Hide() {
    if (!IsRunning()) return UIBaseView::Hide();
    host::StopTweens(*frame);
    host::Play(host::ScaleTo(*frame, {0, 0, 1}, stickerFrameSeconds).InRealTime().Then([this] {
        UIBaseView::Hide();
    }));
}

void StickerLayer::OnDisabled() {
    // Prevents the picker from reappearing with its parent screen.
    UIBaseView::Hide();
}

void StickerLayer::MoveToPage(int page) {
    currentPage = page;
    grid->MoveToIndex(page * stickersPerPage / grid->Row());
}

void StickerLayer::OnAutoScrollEnd(int page) {
    currentPage = page;
    slideControl->SetDotEnable(page, true);
}

int StickerLayer::numberOfItems(GridView&) {
    return static_cast<int>(Def::EmojiCode.size());
}

GridViewItem& StickerLayer::gridViewDidCreateItem(GridView&, int idx) {
    auto& cell = grid->TakeCell<StickerGridViewItem>("Prefab/Cell/StickerGridViewItem");
    if (idx < numberOfItems(*grid)) cell.SetSprite(Def::EmojiToSprite(Def::EmojiCode[idx]));
    return cell;
}

void StickerLayer::gridViewItemDidClick(GridView&, GridViewItem&, int idx, Vector2) {
    if (idx >= numberOfItems(*grid)) return;
    OnSelectedStickerEvent(std::string(Def::EmojiCode[idx]));
    Hide();
}

void StickerLayer::gridViewOnEndDrag(GridView&) {
    const int page = std::max(0, grid->findNearestIndexByDragDirection()) / stickersPerPage;
    MoveToPage(page);
    OnAutoScrollEnd(page);
}

}  // namespace ruvo
