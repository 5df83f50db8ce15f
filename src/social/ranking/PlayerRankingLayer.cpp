#include "social/ranking/PlayerRankingLayer.h"

#include <algorithm>

#include "app/model/AnalyticsRecords.h"
#include "player/model/ProfileManager.h"
#include "social/model/GlobalPlayerRankManager.h"
#include "social/ranking/PlayerRankGridViewItem.h"

namespace ruvo {

void PlayerRankingLayer::OnCreated() {
    UIBaseView::OnCreated();
    uiGridview->SetDelegates(*this);
    uiGridview->setRefreshGridViewDelegate(this);
    Listen(btnTopRank->Clicked, [this] { ChangeView(false); });
    Listen(btnMyRank->Clicked, [this] { ChangeView(true); });
}

void PlayerRankingLayer::OnEnabled() {
    ListenWhileEnabled(Service<GlobalPlayerRankManager>().onChangedPlayerRanking,
                       [this] { RefreshGridView(); });
}

void PlayerRankingLayer::Show() {
    UIBaseView::Show();
    ++EngineAnalyticsManager::Instance().GetRecordingEvent<GlobalAnalytics>().rankingViewCount;
    ChangeView(false);
}

void PlayerRankingLayer::ChangeView(bool isSelfRanking) {
    isSelfRank = isSelfRanking;
    RefreshDisplay();
}

void PlayerRankingLayer::RefreshDisplay() {
    txtTip->SetTextKey(isSelfRank ? "alliance/ranking/near100" : "alliance/ranking/top100");
    Service<GlobalPlayerRankManager>().SearchPlayerRank(isSelfRank);
}

void PlayerRankingLayer::RefreshGridView() {
    const auto& ranking = Service<GlobalPlayerRankManager>();
    datasources = isSelfRank ? ranking.GetSelfRankingList() : ranking.GetGlobalRankingList();
    uiGridview->reloadData(true);
    if (!isSelfRank) return;
    const auto ownEntry =
        std::ranges::find(datasources, Me().UniqueIdentitifer(), &PublicProfile::UniqueIdentitifer);
    // Keeps one row visible above the player's own.
    const auto firstVisibleIndex = ownEntry - datasources.begin() - 1;
    if (ownEntry != datasources.end() && firstVisibleIndex > 0)
        uiGridview->MoveToIndex(static_cast<int>(firstVisibleIndex));
}

GridViewItem& PlayerRankingLayer::gridViewDidCreateItem(GridView& grid, int index) {
    auto& cell = grid.AcquireCell<PlayerRankGridViewItem>("Prefab/Cell/PlayerRankGridViewItem");
    const PublicProfile& player = datasources.at(static_cast<std::size_t>(index));
    cell.SetData(player);
    cell.SetRanking(player.PlayerRank(), player.UniqueIdentitifer() == Me().UniqueIdentitifer());
    return cell;
}

}  // namespace ruvo
