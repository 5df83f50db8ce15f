#pragma once

#include "alliance/model/GlobalAllianceManager.h"
#include "host/ui/InputField.h"
#include "ui/lists/GridView.h"
#include "ui/lists/UIRepeatSelector.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// The alliance search page, with filters for the name and the invite mode.
class AllianceJoinGroupLayer : public UIBaseView,
                               public IGridViewDataSourceDelegate,
                               public IGridViewDelegate {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;

    int numberOfItems(GridView&) override { return static_cast<int>(datasources.size()); }
    GridViewItem& gridViewDidCreateItem(GridView&, int index) override;
    void gridViewItemDidClick(GridView&, GridViewItem&, int index, Vector2) override;

private:
    void Search(const std::string& name);

    host::Part<GridView> uiGridview{this, "UI_GridView"};
    host::Part<UIButton> btnSearch{this, "btnSearch"};
    host::Part<host::InputField> tfName{this, "InputName"};
    host::Part<UIRepeatSelector> inviteModeSelector{this, "RepeatSelector"};
    GlobalAllianceManager::AllianceList datasources;
    AllianceInviteMode currentMode = AllianceInviteMode::kInviteModeAuto;
};

}  // namespace ruvo
