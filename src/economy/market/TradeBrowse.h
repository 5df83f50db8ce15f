#pragma once

#include "economy/market/TradeCharCell.h"
#include "economy/model/AuctionManager.h"
#include "ui/widgets/CommonButtons.h"

namespace ruvo {

class UIHolder;

/// The market page that shows other players' listings.
class TradeBrowse : public host::Component,
                    public IGridViewDataSourceDelegate,
                    public IGridViewDelegate {
public:
    void OnCreated() override;
    void OnFrame() override;

    /// Marks the listings as stale so that they are reloaded the next time the page is shown.
    void RequestReload() { needsReload = true; }
    void OnShow(UIHolder* holder);
    void OnDataChanged();

    int numberOfItems(GridView&) override { return static_cast<int>(browseData.size()); }
    GridViewItem& gridViewDidCreateItem(GridView&, int idx) override;
    void gridViewItemDidLongPress(GridView&, GridViewItem&, int idx) override;

private:
    static void LoadMoreOffers();
    void ShowOffers(bool scrollToTop);
    void OnClickBuy(const TradeCharCell& cell) const;

    std::vector<AuctionManager::Record> browseData;
    bool needsReload = true;
    host::Ref<UIHolder> uiHolder;

    host::Part<GridView> gridview{this, "UI_GridView"};
    host::Part<host::Node> noRuvoFound{this, "Tips"};
    host::Part<UIButton> btnRefresh{this, "BtnRefresh"};
    /// A busy indicator that replaces the button label while loading more listings is delayed.
    host::Part<host::Node> busyIndicator{this, "BtnRefresh/Waiting"};
    host::Part<host::Node> loadMoreLabel{this, "BtnRefresh/Text"};
    host::Part<UIButton> btnSort{this, "BtnSort"};
    host::Part<CommonSortButtonDisplay> sortBtnDisplay{this, "BtnSort"};
};

}  // namespace ruvo
