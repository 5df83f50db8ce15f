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

/// The stickers that can be sent in place of words, in pages. It lies over the screen that owns it,
/// and closes when one is chosen or something else is touched.
class StickerLayer : public UIBaseView,
                     public IGridViewDataSourceDelegate,
                     public IGridViewDelegate,
                     public IGridViewDragViewDelegate,
                     public ISlideControlDelegate,
                     public host::PointerDownHandler {
public:
    void OnCreated() override;
    /// On the page that was seen last.
    void Show() override;
    void Hide() override;
    void OnDisabled() override;

    void MoveToPage(int page);

    void OnPointerDown(const host::PointerPtr&) override { Hide(); }
    int numberOfItems(GridView&) override;
    GridViewItem& gridViewDidCreateItem(GridView&, int idx) override;
    void gridViewItemDidClick(GridView&, GridViewItem&, int idx, Vector2) override;
    void gridViewOnBeginDrag(GridView&) override {}
    void gridViewOnEndDrag(GridView&) override;
    void slideControlDidChanged(int page) override { MoveToPage(page); }

    /// With the sticker's code, which is sent like any text.
    Event<const std::string&> OnSelectedStickerEvent;

private:
    void OnAutoScrollEnd(int page);

    host::Part<host::Node> frame{this, "Locator/Bg"};
    host::Part<GridView> grid{this, "Locator/Bg/UI_GridView"};
    host::Part<SlideControl> slideControl{this, "Locator/Bg/PageControl"};
    int currentPage = 0;
};

}  // namespace ruvo
