#include "economy/market/TradeOnMarket.h"

#include "base/Services.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/LanguageMgr.h"
#include "economy/model/AuctionManager.h"
#include "player/model/Player.h"
#include "player/model/ProfileManager.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

void TradeOnMarket::OnCreated() {
    gridview->SetDelegates(*this);
    Listen(btnStartSell->Clicked, [this] { OnSellButtonClicked(); });
    Listen(btnRefresh->Clicked, [this] {
        InitData();
        gridview->reloadData(false);
    });
    Listen(Me().Ruvos().OnRuvoChanged, [this](const RuvoList&) { Refresh(); });
}

void TradeOnMarket::InitData() {
    data.clear();
    for (const auto& [uid, offer] : Service<AuctionManager>().GetMySellList())
        data.push_back(offer);
    noRuvoFound->SetActive(data.empty());
}

void TradeOnMarket::OnShow(UIHolder* holder) {
    uiHolder = holder;
    Refresh();
}

void TradeOnMarket::Refresh() {
    InitData();
    gridview->GetNode().SetActive(!data.empty());
    btnStartSell->GetNode().SetActive(data.empty());
    if (!data.empty()) gridview->reloadData(true);
}

GridViewItem& TradeOnMarket::gridViewDidCreateItem(GridView&, int idx) {
    auto& cell = gridview->AcquireCell<TradeCharCell>("Prefab/Cell/TradeCharCell");
    if (idx >= numberOfItems(*gridview)) return cell;
    const auto& [ruvo, price] = data[static_cast<std::size_t>(idx)];
    cell.onClickDelete = [this](const TradeCharCell& clicked) { OnCancelSell(clicked); };
    cell.Init(TradeCharCell::Mode::OnMarket, ruvo, price, ruvo->GetPostingTimeStamp());
    return cell;
}

void TradeOnMarket::gridViewItemDidLongPress(GridView&, GridViewItem&, int idx) {
    if (!uiHolder || idx < 0 || idx >= numberOfItems(*gridview)) return;
    Def::PushCharacterInfoLayer(*uiHolder, data[static_cast<std::size_t>(idx)].ruvo, {}, true);
}

void TradeOnMarket::OnCancelSell(const TradeCharCell& cell) {
    const auto index = static_cast<std::size_t>(cell.GetIndex());
    if (index >= data.size()) return;
    const std::string uid = data[index].ruvo->UID();
    if (data[index].ruvo->Status() == RuvoStatus::kLocateUnknown) {
        Service<AuctionManager>().RemoveMySellListByUId(uid);
        return Refresh();
    }
    // The list may have changed by the time the player answers.
    ShowConfirmation("trade/confirmCancelSell/title",
                     LanguageMgr::getText("trade/confirmCancelSell/disc"),
                     [uid] { Service<AuctionManager>().CancelSell(uid); });
}

}  // namespace ruvo
