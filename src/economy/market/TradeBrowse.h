#pragma once

#include "economy/market/TradeCharCell.h"
#include "economy/model/AuctionManager.h"
#include "ui/widgets/CommonButtons.h"

namespace ruvo {

class UIHolder;

/// What others offer.
class TradeBrowse : public host::Component,
                    public IGridViewDataSourceDelegate,
                    public IGridViewDelegate {
public:
    void OnCreated() override;
    void OnFrame() override;

    /// When the page is seen next, it asks for the offers of that moment.
    void StartOver() { startsOver = true; }
    void OnShow(UIHolder* holder);
    void OnDataChanged();

    int numberOfItems(GridView&) override { return static_cast<int>(browseData.size()); }
    GridViewItem& gridViewDidCreateItem(GridView&, int idx) override;
    void gridViewItemDidLongPress(GridView&, GridViewItem&, int idx) override;

private:
    static void SearchMore();
    void ShowOffers(bool fromTop);
    void OnClickBuy(const TradeCharCell& cell) const;

    std::vector<AuctionManager::Record> browseData;
    bool startsOver = true;
    host::Ref<UIHolder> uiHolder;

    host::Part<GridView> gridview{this, "UI_GridView"};
    host::Part<host::Node> noRuvoFound{this, "Tips"};
    host::Part<UIButton> btnRefresh{this, "BtnRefresh"};
    /// Stands in place of the button's word.
    host::Part<host::Node> waitingSearch{this, "BtnRefresh/Waiting"};
    host::Part<host::Node> more{this, "BtnRefresh/Text"};
    host::Part<UIButton> btnSort{this, "BtnSort"};
    host::Part<CommonSortButtonDisplay> sortBtnDisplay{this, "BtnSort"};
};

}  // namespace ruvo
