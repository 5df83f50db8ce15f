#pragma once

#include "economy/market/TradeCharCell.h"
#include "economy/model/Auction.h"

namespace ruvo {

class UIHolder;

/// The market page that shows the player's own listings.
class TradeOnMarket : public host::Component,
                      public IGridViewDataSourceDelegate,
                      public IGridViewDelegate {
public:
    void OnCreated() override;
    void OnShow(UIHolder* holder);
    void Refresh();

    /// Raised when the sell button is clicked.
    Event<> OnSellButtonClicked;

    int numberOfItems(GridView&) override { return static_cast<int>(data.size()); }
    GridViewItem& gridViewDidCreateItem(GridView&, int idx) override;
    void gridViewItemDidLongPress(GridView&, GridViewItem&, int idx) override;

private:
    void InitData();
    void OnCancelSell(const TradeCharCell& cell);

    std::vector<AuctionBuyer> data;
    host::Ref<UIHolder> uiHolder;

    host::Part<GridView> gridview{this, "UI_GridView"};
    host::Part<host::Node> noRuvoFound{this, "Tips"};
    host::Part<UIButton> btnStartSell{this, "btnStartSell"};
    host::Part<UIButton> btnRefresh{this, "BtnRefresh"};
};

}  // namespace ruvo
