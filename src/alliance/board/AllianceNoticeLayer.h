#pragma once

#include "alliance/AlliancePage.h"
#include "alliance/coat/AllianceCoatObject.h"
#include "host/ui/InputField.h"
#include "social/chat/StickerLayer.h"

namespace ruvo {

/// The notice board, where members leave messages and stickers for each other.
class AllianceNoticeLayer : public AlliancePage,
                            public IGridViewDataSourceDelegate,
                            public IGridViewDelegate {
public:
    AllianceNoticeLayer() : AlliancePage("alliance/home/announce") {}
    void OnCreated() override;
    void Show() override;

    int numberOfItems(GridView&) override;
    Vector2 gridViewDidCreateItemSize(GridView& grid, int idx) override;
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;

protected:
    void Redraw() override;
    void OnAllianceInfoChanged(const AllianceManager::InfoChange& change) override;

private:
    /// Posts a comment and returns focus to the input field.
    void PostComment(const std::string& text);
    /// Reloads the comments. Scrolls to the newest if the list was already at the bottom.
    void RefreshMessage();

    host::Part<host::RectTransform> iconLocator{this, "IconLocator"};
    host::Part<host::InputField> inputDialog{this, "Content/Input/InputField"};
    host::Part<UIButton> btnSend{this, "Content/Input/Button"};
    host::Part<UIButton> btnSticker{this, "Content/Input/BtnSticker"};
    /// Hidden text for measuring the height of comments. It is as wide as a speech bubble.
    host::Part<UIText> dummyText{this, "MeasuringText"};
    host::Part<GridView> uiGridView{this, "Content/UI_GridView"};
    host::Part<StickerLayer> stickerlayer{this, "StickerLayer"};
    host::Ref<AllianceCoatObject> imgLogo;
    std::shared_ptr<const AllianceInfo> displayedAlliance;
};

}  // namespace ruvo
