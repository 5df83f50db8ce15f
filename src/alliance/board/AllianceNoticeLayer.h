#pragma once

#include "alliance/AlliancePage.h"
#include "alliance/coat/AllianceCoatObject.h"
#include "host/ui/InputField.h"
#include "social/chat/StickerLayer.h"

namespace ruvo {

/// The notice board, on which members leave words and stickers for each other.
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
    /// Posts a line, and leaves the keys to the field for the next one.
    void Write(const std::string& text);
    /// The newest stands at the bottom. Who reads older ones is not disturbed.
    void RefreshMessage();

    host::Part<host::RectTransform> iconLocator{this, "IconLocator"};
    host::Part<host::InputField> inputDialog{this, "Content/Input/InputField"};
    host::Part<UIButton> btnSend{this, "Content/Input/Button"};
    host::Part<UIButton> btnSticker{this, "Content/Input/BtnSticker"};
    /// As wide as the texts in the bubbles, for which it tells the height.
    host::Part<UIText> dummyText{this, "MeasuringText"};
    host::Part<GridView> uiGridView{this, "Content/UI_GridView"};
    host::Part<StickerLayer> stickerlayer{this, "StickerLayer"};
    host::Ref<AllianceCoatObject> imgLogo;
    std::shared_ptr<const AllianceInfo> shown;
};

}  // namespace ruvo
