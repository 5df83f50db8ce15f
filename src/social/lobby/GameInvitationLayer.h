#pragma once

#include "core/NotificationDef.h"
#include "social/lobby/PVPBattlePairGridViewItem.h"
#include "ui/lists/RefreshableGridview.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

class RescueProfile;

/// The screen for choosing a player to duel or a captured creature to rescue.
class GameInvitationLayer : public UIBaseView,
                            public IGridViewDataSourceDelegate,
                            public IGridViewDelegate,
                            public IRefreshGridView {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;

    int numberOfItems(GridView&) override { return static_cast<int>(datas.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int index) override;
    void OnRefresh(RefreshableGridview&) override { updateContent(); }

private:
    using ProfilePtr = std::shared_ptr<const PublicProfile>;

    void updateContent();
    void OnSearchResqueResponse(const std::vector<RescueProfile>& captors);
    void AddOnlineFriends();
    void OnOnlineFriendsChanged();
    static PVPBattlePairGridViewItem::DisplayMode GetDisplayMode(const PublicProfile& profile);
    void OnClickBtnFight(const ProfilePtr& profile);

    // Early release of the player's captured creatures, with gems or by watching a video

    void OnClickKidnap(const RescueProfile& captor);
    void BoostHUDCallback(const RescueProfile& captor, Def::HatchBoostType type);
    void OnAdsEnd(AdsResult result);
    void OnReceivedReduceKidnapTime();

    std::vector<ProfilePtr> datas;
    /// The UID of the captured creature whose release the current video ad speeds up.
    std::string rescueRuvoUID;
    /// Whether the player last sped up a release with a video ad rather than with gems.
    bool isVideoBoost = false;
    host::Part<RefreshableGridview> gridview{this, "Content/UI_RefreshGridView"};
};

}  // namespace ruvo
