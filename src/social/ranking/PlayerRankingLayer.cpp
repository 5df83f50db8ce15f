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
    ++EngineAnalyticsManager::Instance().GetRecordingEvent<GlobalAnalytics>().checkRank;
    ChangeView(false);
}

void PlayerRankingLayer::ChangeView(bool aroundPlayer) {
    isSelfRank = aroundPlayer;
    RefreshDisplay();
}

void PlayerRankingLayer::RefreshDisplay() {
    txtTip->SetLangKey(isSelfRank ? "alliance/ranking/near100" : "alliance/ranking/top100");
    Service<GlobalPlayerRankManager>().SearchPlayerRank(isSelfRank);
}

void PlayerRankingLayer::RefreshGridView() {
    const auto& ranking = Service<GlobalPlayerRankManager>();
    datasources = isSelfRank ? ranking.GetSelfRankingList() : ranking.GetGlobalRankingList();
    uiGridview->reloadData(true);
    if (!isSelfRank) return;
    const auto own =
        std::ranges::find(datasources, Me().UniqueIdentitifer(), &PublicProfile::UniqueIdentitifer);
    // Keeps one row visible above the player's own.
    const auto above = own - datasources.begin() - 1;
    if (own != datasources.end() && above > 0) uiGridview->MoveToIndex(static_cast<int>(above));
}

GridViewItem& PlayerRankingLayer::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell = grid.TakeCell<PlayerRankGridViewItem>("Prefab/Cell/PlayerRankGridViewItem");
    const PublicProfile& player = datasources.at(static_cast<std::size_t>(idx));
    cell.SetData(player);
    cell.SetRanking(player.PlayerRank(), player.UniqueIdentitifer() == Me().UniqueIdentitifer());
    return cell;
}

}  // namespace ruvo
