#pragma once

#include "economy/market/TradeCharCell.h"
#include "economy/model/AuctionManager.h"
#include "ui/widgets/CommonButtons.h"

namespace ruvo {

class UIHolder;

/// The market page with other players' offers.
class TradeBrowse : public host::Component,
                    public IGridViewDataSourceDelegate,
                    public IGridViewDelegate {
public:
    void OnCreated() override;
    void OnFrame() override;

    /// Reloads the offers the next time the page is shown.
    void RequestReload() { needsReload = true; }
    void OnShow(UIHolder* holder);
    void OnDataChanged();

    int numberOfItems(GridView&) override { return static_cast<int>(browseData.size()); }
    GridViewItem& gridViewDidCreateItem(GridView&, int idx) override;
    void gridViewItemDidLongPress(GridView&, GridViewItem&, int idx) override;

private:
    static void LoadMore();
    void ShowOffers(bool fromTop);
    void OnClickBuy(const TradeCharCell& cell) const;

    std::vector<AuctionManager::Record> browseData;
    bool needsReload = true;
    host::Ref<UIHolder> uiHolder;

    host::Part<GridView> gridview{this, "UI_GridView"};
    host::Part<host::Node> noRuvoFound{this, "Tips"};
    host::Part<UIButton> btnRefresh{this, "BtnRefresh"};
    /// The waiting indicator that replaces the button's label while a search is delayed.
    host::Part<host::Node> waitingIndicator{this, "BtnRefresh/Waiting"};
    host::Part<host::Node> moreLabel{this, "BtnRefresh/Text"};
    host::Part<UIButton> btnSort{this, "BtnSort"};
    host::Part<CommonSortButtonDisplay> sortBtnDisplay{this, "BtnSort"};
};

}  // namespace ruvo
