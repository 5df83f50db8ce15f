#pragma once

#include "alliance/AlliancePage.h"
#include "alliance/model/AllianceMemberManager.h"
#include "ui/lists/GridView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

class AllianceMemberSortBtnDisplay;

/// The alliance members page. The leader and co-leaders can also view the applicants.
class AllianceMemberLayer : public AlliancePage,
                            public IGridViewDataSourceDelegate,
                            public IGridViewDelegate {
public:
    AllianceMemberLayer() : AlliancePage("alliance/member/title") {}
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;

    int numberOfItems(GridView&) override { return static_cast<int>(data.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int index) override;
    void gridViewItemDidClick(GridView& grid, GridViewItem&, int index, Vector2) override;

protected:
    void UpdateContent() override;

private:
    void OnInvitationToggleChanged(bool isOn);
    void ShowProfiles(AllianceMemberManager::ProfileList profiles);
    void RefreshLayout();

    host::Part<UIText> txtCount{this, "Count/txt"};
    host::Part<host::Node> memberCountGroup{this, "Count"};
    host::Part<UIButton> btnSort{this, "btnSort"};
    host::Part<AllianceMemberSortBtnDisplay> sortButtonDisplay{this, "btnSort"};
    host::Part<UIButton> btnMember{this, "Buttons/btnMember"};
    host::Part<UIButton> btnInvitation{this, "Buttons/btnInvitation"};
    host::Part<host::Node> imgHasInvitation{this, "Buttons/btnInvitation/ExclamationMark"};
    host::Part<GridView> uiGridview{this, "Content/UI_GridView"};
    AllianceMemberManager::ProfileList data;
    bool isInvitationMode = false;
};

}  // namespace ruvo
