#pragma once

#include "player/model/PublicProfile.h"
#include "ui/lists/RefreshableGridview.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The trophy ranking screen. It lists either the top players or those ranked near the signed-in
/// player.
class PlayerRankingLayer : public UIBaseView,
                           public IGridViewDataSourceDelegate,
                           public IGridViewDelegate,
                           public IRefreshGridView {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;

    int numberOfItems(GridView&) override { return static_cast<int>(datasources.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int index) override;
    void OnRefresh(RefreshableGridview&) override { RefreshDisplay(); }

private:
    void ChangeView(bool isSelfRanking);
    void RefreshDisplay();
    void RefreshGridView();

    std::vector<PublicProfile> datasources;
    bool isSelfRank = false;
    host::Part<RefreshableGridview> uiGridview{this, "Content/UI_RefreshGridView"};
    host::Part<UIButton> btnTopRank{this, "btnTopRank"};
    host::Part<UIButton> btnMyRank{this, "btnMyRank"};
    host::Part<UIText> txtTip{this, "Tip/txt"};
};

}  // namespace ruvo
