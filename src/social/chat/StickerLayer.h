#pragma once

#include "ui/lists/GridView.h"
#include "ui/lists/SlideControl.h"

namespace ruvo {

class StickerGridViewItem : public GridViewItem {
public:
    void SetSprite(host::SpritePtr sprite) { imgSprite->SetSprite(std::move(sprite)); }

private:
    host::Part<host::Image> imgSprite{this, ""};
};

/// A paged sticker picker. Closes when the player selects a sticker or taps outside the picker.
class StickerLayer : public UIBaseView,
                     public IGridViewDataSourceDelegate,
                     public IGridViewDelegate,
                     public IGridViewDragViewDelegate,
                     public ISlideControlDelegate,
                     public host::PointerDownHandler {
public:
    void OnCreated() override;
    /// Opens the picker on the last page viewed.
    void Show() override;
    void Hide() override;
    void OnDisabled() override;

    void MoveToPage(int page);

    void OnPointerDown(const host::PointerPtr&) override { Hide(); }
    int numberOfItems(GridView&) override;
    GridViewItem& gridViewDidCreateItem(GridView&, int index) override;
    void gridViewItemDidClick(GridView&, GridViewItem&, int index, Vector2) override;
    void gridViewOnBeginDrag(GridView&) override {}
    void gridViewOnEndDrag(GridView&) override;
    void slideControlDidChanged(int page) override { MoveToPage(page); }

    /// Raised with the selected sticker's text code, which is sent as a regular chat message.
    Event<const std::string&> OnSelectedStickerEvent;

private:
    void OnAutoScrollEnd(int page);

    host::Part<host::Node> panel{this, "Locator/Bg"};
    host::Part<GridView> stickerGrid{this, "Locator/Bg/UI_GridView"};
    host::Part<SlideControl> slideControl{this, "Locator/Bg/PageControl"};
    int currentPage = 0;
};

}  // namespace ruvo
