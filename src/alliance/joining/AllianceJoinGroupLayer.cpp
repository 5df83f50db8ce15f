#include "alliance/joining/AllianceJoinGroupLayer.h"

#include "alliance/joining/AllianceInfoEditHUD.h"
#include "alliance/joining/AllianceInfoGridViewItem.h"
#include "definitions/Names.h"
#include "definitions/def/Screens.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/RequirmentChecker.h"

namespace ruvo {

void AllianceJoinGroupLayer::OnCreated() {
    UIBaseView::OnCreated();
    uiGridview->SetDelegates(*this);
    Listen(btnSearch->Clicked, [this] {
        if (RequirmentChecker::Check(tfName->GetText(), RequirmentCheckerSetting::REQ_EMPTY)) {
            Search(tfName->GetText());
        }
    });
    inviteModeSelector->OnChangedSelection = [this](int index) {
        currentMode = AllianceInviteMode{index};
        Search("");
    };
}

void AllianceJoinGroupLayer::OnEnabled() {
    auto& globalAlliances = Service<GlobalAllianceManager>();
    ListenWhileEnabled(globalAlliances.OnGlobalAllianceDataSetChanged, [this, &globalAlliances] {
        datasources = globalAlliances.GetSearchResults();
        uiGridview->reloadData(false);
    });
}

void AllianceJoinGroupLayer::Show() {
    using enum AllianceInviteMode;
    UIBaseView::Show();
    inviteModeSelector->SetData(
        {Def::GetAllianceStatus(kInviteModeAuto), Def::GetAllianceStatus(kInviteModeReview)},
        static_cast<int>(currentMode));
    Search("");
}

void AllianceJoinGroupLayer::Search(const std::string& name) {
    auto& globalAlliances = Service<GlobalAllianceManager>();
    globalAlliances.ClearSearchList();
    datasources.clear();
    uiGridview->reloadData(true);
    globalAlliances.SearchAlliance(name, currentMode);
}

GridViewItem& AllianceJoinGroupLayer::gridViewDidCreateItem(GridView& grid, int index) {
    auto& cell = grid.AcquireCell<AllianceInfoGridViewItem>("Prefab/Cell/AllianceInfoGridViewItem");
    if (index < numberOfItems(grid)) cell.SetData(false, *datasources[index]);
    return cell;
}

void AllianceJoinGroupLayer::gridViewItemDidClick(GridView& grid, GridViewItem&, int index,
                                                  Vector2) {
    if (!Service<TutorialMgr>().IsFinish() || index >= numberOfItems(grid)) return;
    OpenPopup<AllianceInfoEditHUD>({{AllianceInfoEditHUD::kAllianceData, datasources[index]}});
}

}  // namespace ruvo
