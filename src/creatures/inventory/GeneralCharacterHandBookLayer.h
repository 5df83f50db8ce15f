#pragma once

#include "creatures/GameCharacterGridViewItemCell.h"
#include "ui/lists/GridView.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// The album screen, which lists all species. Tapping one that the player has owned shows it at the
/// maximum level.
class GeneralCharacterHandBookLayer : public UIBaseView,
                                      public IGridViewDataSourceDelegate,
                                      public IGridViewDelegate {
public:
    void OnCreated() override;
    void Show() override;

    int numberOfItems(GridView&) override { return static_cast<int>(datasources.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;
    void gridViewItemDidClick(GridView&, GridViewItem&, int idx, Vector2) override;

private:
    host::Part<GridView> uiGridview{this, "Bot/RuvoList/UI_GridView"};
    /// One example creature per species, at the maximum level.
    RuvoList datasources;
};

}  // namespace ruvo
