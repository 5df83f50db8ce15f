#pragma once

#include "definitions/rows/Social.h"
#include "social/model/SPRankingData.h"
#include "social/ranking/SpRankingCells.h"
#include "ui/effects/UIAutoMoveLoop.h"
#include "ui/lists/RefreshableGridview.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// The monthly contest screen, which displays the ranking and rewards of each contest.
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
    Vector2 gridViewDidCreateItemSize(GridView& grid, int itemIndex) override;
    GridViewItem& gridViewDidCreateItem(GridView& grid, int itemIndex) override;
    void OnRefresh(RefreshableGridview&) override { RefreshData(); }

private:
    /// Moves the selection back by `count` months, or forward if `count` is negative.
    void ChangeMonth(int32_t count);
    void UpdateArrowButtons();
    /// Requests the ranking or the player's result, depending on the current view.
    void RefreshData();
    void OnReceiveRankingHistory();

    void RefreshView();
    /// Displays the list of rewards, scrolled to the reward for the player's rank.
    void ShowRewards();
    void UpdateSchedule();
    void UpdateSelfRank();
    /// Updates the badges for unclaimed rewards.
    void UpdateBadges();
    Def::SPRankingStatus GetCurrentRewardStatus(const SPRankingRewardStaticData& tier) const;
    bool IsRankingGrid(const GridView& grid) const { return &grid == &*uiRankGridview; }

    /// Whether the ranking is displayed rather than the rewards.
    bool isShowRank = true;
    bool hasChangedEnvironment = false;
    std::vector<SPRankingData> rankingData;
    std::vector<SPRankingRewardStaticData> rewardsData;
    /// The player's result in the selected contest, or null if there is none.
    const SPRankingHistoryData* currentHistory = nullptr;
    host::Ref<SpRankingGridViewItem> selfRank;

    host::Part<UIText> txtTitle{this, "Title/Label"};
    host::Part<host::Node> scheduleTickerPanel{this, "Tip"};
    host::Part<UIAutoMoveLoop> loopTip{this, "Tip/Mask"};
    host::Part<host::Node> rectRankingGroup{this, "Content/RankingGroup"};
    host::Part<RefreshableGridview> uiRankGridview{this, "Content/RankingGroup/UI_RefreshGridView"};
    host::Part<UIText> emptyListText{this, "Content/RankingGroup/Nobody/Empty/Text"};
    host::Part<host::Node> rectRewardGroup{this, "Content/RewardGroup"};
    host::Part<GridView> uiRewardGridView{this, "Content/RewardGroup/UI_GridView"};
    host::Part<host::Node> bottomBar{this, "Content/Dock"};
    host::Part<host::Node> selfRankGroup{this, "Content/SelfRankGroup"};
    host::Part<host::RectTransform> rectSelfRankLocator{this, "Content/SelfRankGroup/Locator"};
    host::Part<UIButton> btnSwitchUI{this, "Content/SelfRankGroup/btnSwitchUI"};
    host::Part<UIButton> btnLeft{this, "btnL/btnLeft"};
    host::Part<UIButton> btnRight{this, "btnR/btnRight"};
    host::Part<host::Node> rewardBadge{this, "Content/SelfRankGroup/btnSwitchUI/Notice"};
    host::Part<host::Node> olderContestsBadge{this, "btnL/btnLeft/Notice"};
    host::Part<host::Node> newerContestsBadge{this, "btnR/btnRight/Notice"};
};

}  // namespace ruvo
