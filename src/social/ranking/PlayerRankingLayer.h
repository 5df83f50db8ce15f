#pragma once

#include "player/model/PublicProfile.h"
#include "ui/lists/RefreshableGridview.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The player ranking by trophies. It shows either the top players or those around the player's own
/// rank.
class PlayerRankingLayer : public UIBaseView,
                           public IGridViewDataSourceDelegate,
                           public IGridViewDelegate,
                           public IRefreshGridView {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;

    int numberOfItems(GridView&) override { return static_cast<int>(datasources.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;
    void OnRefresh(RefreshableGridview&) override { RefreshDisplay(); }

private:
    void ChangeView(bool aroundPlayer);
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
