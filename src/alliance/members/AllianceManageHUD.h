#pragma once

#include "alliance/members/AllianceMemberGridViewItem.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The popup for managing an alliance member. Only available to the leader and co-leaders.
class AllianceManageHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::AllianceManageHUD;
    static constexpr DataKey<std::shared_ptr<AllianceProfile>> kAllianceMember{"kAllianceMember"};

    void OnCreated() override;
    void OnEnabled() override;
    void setData(const Dictionary& data) override;
    void Show() override;

private:
    /// Refreshes the popup after a role change. Closes it if the member or the player has left the
    /// alliance.
    void UpdateMember();
    void InitView();
    void ToggleCoLeaderRole();

    host::Part<host::RectTransform> locator{this, "Bg/Locator"};
    host::Part<UIButton> btnUpgrade{this, "Bg/Buttons/BtnUpgrade"};
    host::Part<UIText> txtUpgrade{this, "Bg/Buttons/BtnUpgrade/Label"};
    host::Part<UIButton> btnExile{this, "Bg/Buttons/BtnCustomExile"};
    host::Part<UIButton> btnPass{this, "Bg/Buttons/BtnPass"};
    host::Ref<AllianceMemberGridViewItem> playerDetail;
};

}  // namespace ruvo
