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
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

namespace {

/// Returns a text with the player's coins and the number of partners in the camp.
std::string GetBalanceAndCampText() {
    Player& me = Me();
    return Def::GetBalanceText(Def::CurrencyType::Coins) + "\n" +
           Format("{0}: {1}/{2}", LanguageMgr::getText("home/bottom/house"), me.OnceRuvos().Count(),
                  me.MaxCoupleCapacity());
}

}  // namespace

void TradeBrowse::OnCreated() {
    Listen(btnRefresh->Clicked, [] { LoadMoreOffers(); });
    Listen(btnSort->Clicked,
           [] { OpenPopup<SortingHUD>({{SortingHUD::kMode, SortingHUD::Mode::Trade}}); });
    Listen(Service<AuctionSortingManager>().OnSortOrderChanged, [this] { ShowOffers(true); });
    Listen(Service<AuctionManager>().OnNoMoreResults, [] {
        // Skips the message if a popup is open. Otherwise, it could cover a question, and a double
        // tap would answer both.
        if (HUDController::Instance().AnyAlert()) return;
        ShowMessage("trade/title", LanguageMgr::getText("trade/all"));
    });
    gridview->SetDelegates(*this);
}

void TradeBrowse::OnFrame() {
    auto& market = Service<AuctionManager>();
    market.SendDelayedSearch();
    const bool isWaiting = market.IsLoadMoreDelayed();
    busyIndicator->SetActive(isWaiting);
    loadMoreLabel->SetActive(!isWaiting);
}

void TradeBrowse::LoadMoreOffers() {
    auto& market = Service<AuctionManager>();
    market.Search(market.GetLastCondition(), market.Count(), true);
}

void TradeBrowse::OnShow(UIHolder* holder) {
    uiHolder = holder;
    auto& market = Service<AuctionManager>();
    if (std::exchange(needsReload, false)) market.Search(market.GetLastCondition(), 0);
    OnDataChanged();
}

void TradeBrowse::OnDataChanged() {
    // If the first listing is still present, the player has only loaded more, so the scroll
    // position is kept.
    const auto offers = Service<AuctionManager>().GetSellerList();
    const bool hasLoadedMore =
        !browseData.empty() && std::ranges::count(offers, browseData.front()) > 0;
    ShowOffers(!hasLoadedMore);
}

void TradeBrowse::ShowOffers(bool scrollToTop) {
    const auto& sorting = Service<AuctionSortingManager>();
    if (sorting.IsSortOptionSelected()) {
        sortBtnDisplay->Refresh(sorting.LastOption(), sorting.LastIsDescending());
    }
    browseData = sorting.GetSortedOffers();
    gridview->reloadData(scrollToTop);
    noRuvoFound->SetActive(browseData.empty() && !Service<AuctionManager>().IsSearching());
}

GridViewItem& TradeBrowse::gridViewDidCreateItem(GridView&, int idx) {
    auto& cell = gridview->AcquireCell<TradeCharCell>("Prefab/Cell/TradeCharCell");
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
    const auto index = static_cast<std::size_t>(cell.GetIndex());
    if (index >= browseData.size()) return;
    const AuctionManager::Record seller = browseData[index];
    if (Def::IsInventoryFull(Def::InventoryType::Couple, true)) return;
    if (!Def::CanPay(Def::CurrencyType::Coins, seller->price)) return;
    const std::string question = Format(LanguageMgr::getText("trade/confirmBuyRuvo/disc"),
                                        LanguageMgr::GetNumberString(seller->price),
                                        Def::GetCurrencyName(Def::CurrencyType::Coins),
                                        Def::GetRuvoName(seller->snapshot->SpeciesId()));
    ShowConfirmation("trade/confirmBuyRuvo/title", question + "\n" + GetBalanceAndCampText(),
                     [seller] {
                         auto& records = EngineAnalyticsManager::Instance();
                         records.GetRecordingEvent<BreedingMarketAnalytics>().AddBuyData(*seller);
                         Service<AuctionManager>().Buy(*seller);
                     });
}

}  // namespace ruvo
