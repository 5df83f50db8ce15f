#pragma once

#include "core/NotificationDef.h"
#include "social/lobby/PVPBattlePairGridViewItem.h"
#include "ui/lists/RefreshableGridview.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

class RescueProfile;

/// Whom the player can fight in a duel, and from whom captured creatures can be freed.
class GameInvitationLayer : public UIBaseView,
                            public IGridViewDataSourceDelegate,
                            public IGridViewDelegate,
                            public IRefreshGridView {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;

    int numberOfItems(GridView&) override { return static_cast<int>(datas.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;
    void OnRefresh(RefreshableGridview&) override { updateContent(); }

private:
    using Row = std::shared_ptr<const PublicProfile>;

    void updateContent();
    void OnSearchResqueResponse(const std::vector<RescueProfile>& captors);
    void AddOnlineFriends();
    void OnFriendsComeOrGo();
    static PVPBattlePairGridViewItem::DisplayMode ModeOf(const PublicProfile& row);
    void OnClickBtnFight(const Row& row);

    // The player's own captives can come home sooner, for gems or with a video.

    void OnClickKidnap(const RescueProfile& captor);
    void BoostHUDCallback(const RescueProfile& captor, Def::HatchBoostType type);
    void OnAdsEnd(AdsResult result);
    void OnReceivedReduceKidnapTime();

    std::vector<Row> datas;
    /// The creature for which a video is shown, and whether the last boost was one.
    std::string rescueRuvoUID;
    bool wasVideo = false;
    host::Part<RefreshableGridview> gridview{this, "Content/UI_RefreshGridView"};
};

}  // namespace ruvo
