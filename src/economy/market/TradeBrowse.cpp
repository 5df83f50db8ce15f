#include "economy/market/TradeBrowse.h"

#include <algorithm>

#include "app/model/AnalyticsRecords.h"
#include "base/Services.h"
#include "base/Text.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/picker/SortingHUD.h"
#include "definitions/LanguageMgr.h"
#include "definitions/Names.h"
#include "economy/Purchases.h"
#include "economy/model/AuctionSortingManager.h"
#include "player/model/ProfileManager.h"
#include "ui/model/PopupLink.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

namespace {

/// The player's coins, and how many partners wait in the camp.
std::string WhatOneHas() {
    Player& me = Me();
    return Def::GetBalanceText(Def::CurrencyType::Coins) + "\n" +
           Format("{0}: {1}/{2}", LanguageMgr::getText("home/bottom/house"), me.OnceRuvos().Count(),
                  me.MaxCoupleCapacity());
}

}  // namespace

void TradeBrowse::OnCreated() {
    Listen(btnRefresh->Clicked, [] { SearchMore(); });
    Listen(btnSort->Clicked,
           [] { OpenPopup<SortingHUD>({{SortingHUD::kMode, SortingHUD::Mode::Trade}}); });
    Listen(Service<AuctionSortingManager>().OnSortingChanged, [this] { ShowOffers(true); });
    Listen(Service<AuctionManager>().OnNothingMore, [] {
        // It comes late. Over a question, a double tap that closes it would answer that, too.
        if (HUDController::Instance().AnyAlert()) return;
        Tell("trade/title", LanguageMgr::getText("trade/all"));
    });
    gridview->FillFrom(*this);
}

void TradeBrowse::OnFrame() {
    auto& market = Service<AuctionManager>();
    market.SendWaitingSearch();
    const bool isWaiting = market.IsMoreWaiting();
    waitingSearch->SetActive(isWaiting);
    more->SetActive(!isWaiting);
}

void TradeBrowse::SearchMore() {
    auto& market = Service<AuctionManager>();
    market.Search(market.GetLastCondition(), market.Count(), true);
}

void TradeBrowse::OnShow(UIHolder* holder) {
    uiHolder = holder;
    auto& market = Service<AuctionManager>();
    if (std::exchange(startsOver, false)) market.Search(market.GetLastCondition(), 0);
    OnDataChanged();
}

void TradeBrowse::OnDataChanged() {
    // A new search makes all offers anew, and begins at the top. Who asked for more goes on
    // reading.
    const auto offers = Service<AuctionManager>().GetSellerList();
    const bool isMore = !browseData.empty() && std::ranges::count(offers, browseData.front()) > 0;
    ShowOffers(!isMore);
}

void TradeBrowse::ShowOffers(bool fromTop) {
    const auto& sorting = Service<AuctionSortingManager>();
    if (sorting.IsChosen()) {
        sortBtnDisplay->Refresh(sorting.LastOption(), sorting.LastIsDescending());
    }
    browseData = sorting.Sorted();
    gridview->reloadData(fromTop);
    noRuvoFound->SetActive(browseData.empty() && !Service<AuctionManager>().IsSearching());
}

GridViewItem& TradeBrowse::gridViewDidCreateItem(GridView&, int idx) {
    auto& cell = gridview->TakeCell<TradeCharCell>("Prefab/Cell/TradeCharCell");
    if (idx >= numberOfItems(*gridview)) return cell;
    const AuctionSeller& seller = *browseData[static_cast<std::size_t>(idx)];
    cell.onClickBuy = [this](const TradeCharCell& clicked) { OnClickBuy(clicked); };
    cell.Init(TradeCharCell::Mode::Browse, seller.snapshot, seller.price, seller.timeStamp);
    return cell;
}

void TradeBrowse::gridViewItemDidLongPress(GridView&, GridViewItem&, int idx) {
    if (!uiHolder || idx < 0 || idx >= numberOfItems(*gridview)) return;
    Def::PushCharacterInfoLayer(*uiHolder, browseData[static_cast<std::size_t>(idx)]->snapshot, {},
                                false);
}

void TradeBrowse::OnClickBuy(const TradeCharCell& cell) const {
    const auto place = static_cast<std::size_t>(cell.idx());
    if (place >= browseData.size()) return;
    const AuctionManager::Record seller = browseData[place];
    if (Def::IsInventoryFull(Def::InventoryType::Couple, true)) return;
    if (!Def::CanPay(Def::CurrencyType::Coins, seller->price)) return;
    const std::string question = Format(LanguageMgr::getText("trade/confirmBuyRuvo/disc"),
                                        LanguageMgr::GetNumberString(seller->price),
                                        Def::GetCurrencyName(Def::CurrencyType::Coins),
                                        Def::GetRuvoName(seller->snapshot->PID()));
    Ask("trade/confirmBuyRuvo/title", question + "\n" + WhatOneHas(), [seller] {
        auto& records = EngineAnalyticsManager::Instance();
        records.GetRecordingEvent<BreedingMarketAnalytics>().AddBuyData(*seller);
        Service<AuctionManager>().Buy(*seller);
    });
}

}  // namespace ruvo
