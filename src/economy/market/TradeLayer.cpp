#include "economy/market/TradeLayer.h"

#include "app/model/AnalyticsRecords.h"
#include "base/Services.h"
#include "definitions/def/Screens.h"
#include "economy/market/SearchHUD.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

void TradeLayer::OnCreated() {
    UIBaseView::OnCreated();
    for (const Page page : {Page::Browse, Page::Sell, Page::OnMarket}) {
        Listen(GetTab(page).ValueChanged, [this, page](bool isOn) {
            if (isOn) ChangeTab(page);
        });
    }
    Listen(btnSearch->Clicked, [this] { OpenSearchPopup(); });
    Listen(onMarket->OnSellButtonClicked, [this] { GotoPage(Page::Sell); });
    auto& market = Service<AuctionManager>();
    Listen(market.OnAuctionListChanged, [this] {
        filterIndicator->SetActive(Service<AuctionManager>().HasActiveFilter());
        if (currentPage == Page::Browse) browse->OnDataChanged();
    });
    Listen(market.OnAuctionSelfListChanged, [this] {
        if (currentPage == Page::OnMarket) onMarket->Refresh();
    });
}

void TradeLayer::OnFrame() {
    const bool isWaiting = Service<AuctionManager>().IsNewSearchDelayed();
    busyIndicator->SetActive(isWaiting);
    search->SetActive(!isWaiting);
}

void TradeLayer::OnViewDidShow() {
    UIBaseView::OnViewDidShow();
    ChangeTab(currentPage);
}

void TradeLayer::OnViewDidHide() {
    UIBaseView::OnViewDidHide();
    EngineAnalyticsManager::Instance().PushRecordingEvent<BreedingMarketAnalytics>();
}

void TradeLayer::ChangeTab(Page page) {
    currentPage = page;
    browse->GetNode().SetActive(page == Page::Browse);
    sell->GetNode().SetActive(page == Page::Sell);
    onMarket->GetNode().SetActive(page == Page::OnMarket);
    btnSearch->GetNode().SetActive(page == Page::Browse);
    filterIndicator->SetActive(Service<AuctionManager>().HasActiveFilter());
    btnHelp->GetNode().SetActive(page == Page::Sell);
    switch (page) {
        case Page::Browse:
            txtTitle->SetText(LanguageMgr::getText("trade/tab/browse"));
            return browse->OnShow(Holder());
        case Page::Sell:
            txtTitle->SetText(LanguageMgr::getText("trade/tab/sell"));
            return sell->OnShow(Holder());
        case Page::OnMarket:
            txtTitle->SetText(LanguageMgr::getText("trade/tab/market"));
            return onMarket->OnShow(Holder());
    }
}

host::Toggle& TradeLayer::GetTab(Page page) const {
    switch (page) {
        case Page::Sell:
            return *tgSell;
        case Page::OnMarket:
            return *tgOnMarket;
        case Page::Browse:
            break;
    }
    return *tgBrowse;
}

void TradeLayer::OpenSearchPopup() {
    auto* const hud = OpenPopup<SearchHUD>();
    if (hud) hud->onConfirm = [this] { GotoPage(Page::Browse); };
}

}  // namespace ruvo
