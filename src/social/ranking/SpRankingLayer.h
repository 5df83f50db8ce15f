#pragma once

#include "definitions/rows/Social.h"
#include "social/model/SPRankingData.h"
#include "social/ranking/SpRankingCells.h"
#include "ui/effects/UIAutoMoveLoop.h"
#include "ui/lists/RefreshableGridview.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// The contests of the months, each with its ranking and its rewards.
class SpRankingLayer : public UIBaseView,
                       public IGridViewDataSourceDelegate,
                       public IGridViewDelegate,
                       public IRefreshGridView {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;
    void OnViewDidShow() override;
    void Hide() override;

    int numberOfItems(GridView& grid) override;
    Vector2 gridViewDidCreateItemSize(GridView& grid, int idx) override;
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;
    void OnRefresh(RefreshableGridview&) override { RefreshData(); }

private:
    /// So many months further into the past.
    void ChangeMonth(int32_t count);
    void ShowArrows();
    /// Asks for what the present view shows.
    void RefreshData();
    void OnReceiveRankingHistory();

    void RefreshView();
    /// From the player's own on, which may stand far below.
    void ShowRewards();
    void ShowSchedule();
    void ShowSelfRank();
    /// Where a reward waits, and on which way the player gets there.
    void ShowNotices();
    Def::SPRankingStatus GetCurrentRewardStatus(const SPRankingRewardStaticData& tier) const;
    bool IsRanking(const GridView& grid) const { return &grid == &*uiRankGridview; }

    /// Whether the ranking is seen, not the rewards.
    bool isShowRank = true;
    bool hasChangedEnvironment = false;
    std::vector<SPRankingData> rankingData;
    std::vector<SPRankingRewardStaticData> rewardsData;
    /// The player's own result, or none.
    const SPRankingHistoryData* currentHistory = nullptr;
    host::Ref<SpRankingGridViewItem> selfRank;

    host::Part<UIText> txtTitle{this, "Title/Label"};
    host::Part<host::Node> tip{this, "Tip"};
    host::Part<UIAutoMoveLoop> loopTip{this, "Tip/Mask"};
    host::Part<host::Node> rectRankingGroup{this, "Content/RankingGroup"};
    host::Part<RefreshableGridview> uiRankGridview{this, "Content/RankingGroup/UI_RefreshGridView"};
    host::Part<UIText> txtNobody{this, "Content/RankingGroup/Nobody/Empty/Text"};
    host::Part<host::Node> rectRewardGroup{this, "Content/RewardGroup"};
    host::Part<GridView> uiRewardGridView{this, "Content/RewardGroup/UI_GridView"};
    host::Part<host::Node> dock{this, "Content/Dock"};
    host::Part<host::Node> selfRankGroup{this, "Content/SelfRankGroup"};
    host::Part<host::RectTransform> rectSelfRankLocator{this, "Content/SelfRankGroup/Locator"};
    host::Part<UIButton> btnSwitchUI{this, "Content/SelfRankGroup/btnSwitchUI"};
    host::Part<UIButton> btnLeft{this, "btnL/btnLeft"};
    host::Part<UIButton> btnRight{this, "btnR/btnRight"};
    host::Part<host::Node> imgRewardNotice{this, "Content/SelfRankGroup/btnSwitchUI/Notice"};
    host::Part<host::Node> imgOlderNotice{this, "btnL/btnLeft/Notice"};
    host::Part<host::Node> imgNewerNotice{this, "btnR/btnRight/Notice"};
};

}  // namespace ruvo
