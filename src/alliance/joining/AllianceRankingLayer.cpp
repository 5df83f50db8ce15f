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
        UpdateMyAllianceRank();
        RefreshGridView();
    });
}

void AllianceRankingLayer::Show() {
    UIBaseView::Show();
    SetAllianceTitle("alliance/home/ranking");
    ++EngineAnalyticsManager::Instance()
          .GetRecordingEvent<GlobalAnalytics>()
          .allianceRankingViewCount;
    btnCreate->GetNode().SetActive(MyAlliance().AllianceRole() == kAUnknown);
    UpdateMyAllianceRank();
    // Hidden until the ranking arrives.
    txtRankBtn->GetNode().SetActive(false);
    RefreshDisplay();
}

void AllianceRankingLayer::UpdateMyAllianceRank() {
    const AllianceManager& alliance = MyAlliance();
    const bool isMember = alliance.IsMember() && alliance.CurrentAlliance();
    // Without an alliance, the button has its normal label.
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

GridViewItem& AllianceRankingLayer::gridViewDidCreateItem(GridView& grid, int index) {
    auto& cell = grid.AcquireCell<AllianceInfoGridViewItem>("Prefab/Cell/AllianceInfoGridViewItem");
    if (index >= numberOfItems(grid)) return cell;
    const SimpleAllianceInfo& alliance = *datasources[index];
    const auto& ownAlliance = MyAlliance().CurrentAlliance();
    const bool isOwnAlliance = MyAlliance().AllianceRole() != kAInReivew && ownAlliance &&
                               ownAlliance->uid == alliance.uid;
    cell.SetData(true, alliance);
    cell.SetRanking(alliance.rank, isOwnAlliance);
    return cell;
}

}  // namespace ruvo
