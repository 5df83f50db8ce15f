#include "alliance/joining/AllianceRankingLayer.h"

#include "alliance/AlliancePage.h"
#include "alliance/joining/AllianceInfoGridViewItem.h"
#include "app/model/AnalyticsRecords.h"
#include "base/Text.h"
#include "definitions/def/Screens.h"

namespace ruvo {

using enum AllianceRole;

void AllianceRankingLayer::OnCreated() {
    UIBaseView::OnCreated();
    Listen(btnCreate->Clicked, [this] { Holder()->Push(Def::AllianceCreateGroupLayer); });
    Listen(btnTopRank->Clicked, [this] { RefreshDisplay(); });
    uiGridview->SetDelegates(*this);
    uiGridview->setRefreshGridViewDelegate(this);
}

void AllianceRankingLayer::OnEnabled() {
    ListenWhileEnabled(Service<GlobalAllianceManager>().OnGlobalAllianceDataSetChanged, [this] {
        ShowOwnRank();
        RefreshGridView();
    });
}

void AllianceRankingLayer::Show() {
    UIBaseView::Show();
    ShowAllianceTitle("alliance/home/ranking");
    ++EngineAnalyticsManager::Instance().GetRecordingEvent<GlobalAnalytics>().checkClanRank;
    btnCreate->GetNode().SetActive(MyAlliance().AllianceRole() == kAUnknown);
    ShowOwnRank();
    // Hidden until the ranking arrives.
    txtRankBtn->GetNode().SetActive(false);
    RefreshDisplay();
}

void AllianceRankingLayer::ShowOwnRank() {
    const AllianceManager& alliance = MyAlliance();
    const bool isMember = alliance.IsMember() && alliance.CurrentAlliance();
    // Without a rank to show, the button has its normal label.
    btnTopRank->Text()->GetNode().SetActive(!isMember);
    rankGroup->SetActive(isMember);
    txtRankBtn->GetNode().SetActive(isMember);
    if (!isMember) return;
    const int32_t rank = alliance.CurrentAlliance()->rank;
    txtRankBtn->SetText(Format("{0} {1}", rank == 0 ? "-" : std::to_string(rank),
                               LanguageMgr::getText("common/rankPlace")));
}

void AllianceRankingLayer::RefreshDisplay() {
    Service<GlobalAllianceManager>().SearchRankAlliance(false);
}

void AllianceRankingLayer::RefreshGridView() {
    datasources = Service<GlobalAllianceManager>().GlobalList();
    std::ranges::stable_sort(datasources, {}, &SimpleAllianceInfo::rank);
    uiGridview->reloadData(true);
}

GridViewItem& AllianceRankingLayer::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell = grid.TakeCell<AllianceInfoGridViewItem>("Prefab/Cell/AllianceInfoGridViewItem");
    if (idx >= numberOfItems(grid)) return cell;
    const SimpleAllianceInfo& shown = *datasources[idx];
    const auto& mine = MyAlliance().CurrentAlliance();
    const bool isMine = MyAlliance().AllianceRole() != kAInReivew && mine && mine->uid == shown.uid;
    cell.SetData(true, shown);
    cell.SetRanking(shown.rank, isMine);
    return cell;
}

}  // namespace ruvo
