#pragma once

#include "alliance/AlliancePage.h"
#include "ui/lists/GridView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The alliance skills page, where members donate coins to level up skills.
class AllianceSkillLayer : public AlliancePage,
                           public IGridViewDataSourceDelegate,
                           public IGridViewDelegate {
public:
    AllianceSkillLayer() : AlliancePage("alliance/skill/title") {}
    void OnCreated() override;
    void Show() override;

    int numberOfItems(GridView&) override;
    GridViewItem& gridViewDidCreateItem(GridView& grid, int itemIndex) override;

protected:
    void UpdateContent() override { uiGridView->reloadData(false); }
    void OnAllianceInfoChanged(const AllianceManager::InfoChange& change) override;

private:
    void OpenDonationPopup(int32_t skillid);

    host::Part<GridView> uiGridView{this, "Container/UI_GridView"};
    host::Part<UIButton> overviewButton{this, "BtnOverview"};
};

}  // namespace ruvo
