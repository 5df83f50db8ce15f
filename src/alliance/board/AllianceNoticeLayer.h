#pragma once

#include "alliance/AlliancePage.h"
#include "alliance/coat/AllianceCoatObject.h"
#include "host/ui/InputField.h"
#include "social/chat/StickerLayer.h"

namespace ruvo {

/// The alliance notice board, where members post messages and stickers.
class AllianceNoticeLayer : public AlliancePage,
                            public IGridViewDataSourceDelegate,
                            public IGridViewDelegate {
public:
    AllianceNoticeLayer() : AlliancePage("alliance/home/announce") {}
    void OnCreated() override;
    void Show() override;

    int numberOfItems(GridView&) override;
    Vector2 gridViewDidCreateItemSize(GridView& grid, int index) override;
    GridViewItem& gridViewDidCreateItem(GridView& grid, int index) override;

protected:
    void UpdateContent() override;
    void OnAllianceInfoChanged(const AllianceManager::InfoChange& change) override;

private:
    /// Posts a comment and returns focus to the input field.
    void PostComment(const std::string& text);
    /// Reloads the comments and marks them as read. If the list was scrolled to the bottom, scrolls
    /// to the newest comment.
    void RefreshMessage();

    host::Part<host::RectTransform> iconLocator{this, "IconLocator"};
    host::Part<host::InputField> inputDialog{this, "Content/Input/InputField"};
    host::Part<UIButton> btnSend{this, "Content/Input/Button"};
    host::Part<UIButton> btnSticker{this, "Content/Input/BtnSticker"};
    /// A hidden text element as wide as a bubble's text, used to measure the height of comments.
    host::Part<UIText> dummyText{this, "MeasuringText"};
    host::Part<GridView> uiGridView{this, "Content/UI_GridView"};
    host::Part<StickerLayer> stickerlayer{this, "StickerLayer"};
    host::Ref<AllianceCoatObject> imgLogo;
    std::shared_ptr<const AllianceInfo> displayedAlliance;
};

}  // namespace ruvo
