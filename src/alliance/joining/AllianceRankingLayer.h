#pragma once

#include "alliance/model/GlobalAllianceManager.h"
#include "ui/lists/RefreshableGridview.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The page that ranks alliances by trophies.
class AllianceRankingLayer : public UIBaseView,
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
    void RefreshDisplay();
    void RefreshGridView();
    /// Updates the displayed rank of the player's alliance.
    void UpdateMyAllianceRank();

    host::Part<RefreshableGridview> uiGridview{this, "Content/UI_RefreshGridView"};
    host::Part<UIButton> btnCreate{this, "Buttons/btnCreate"};
    host::Part<UIButton> btnTopRank{this, "Buttons/btnTopRank"};
    host::Part<host::Node> rankGroup{this, "Buttons/btnTopRank/Layout"};
    host::Part<UIText> txtRankBtn{this, "Buttons/btnTopRank/Layout/txtValue"};
    GlobalAllianceManager::AllianceList datasources;
};

}  // namespace ruvo
