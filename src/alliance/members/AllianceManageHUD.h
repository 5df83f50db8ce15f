#pragma once

#include "alliance/members/AllianceMemberGridViewItem.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The popup for managing a member, for the leader and co-leaders.
class AllianceManageHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::AllianceManageHUD;
    static constexpr DataKey<std::shared_ptr<AllianceProfile>> kAllianceMember{"kAllianceMember"};

    void OnCreated() override;
    void OnEnabled() override;
    void setData(const Dictionary& data) override;
    void Show() override;

private:
    /// Updates the popup after a change of roles. Closes it if the member or the player has left.
    void UpdateMember();
    void InitView();
    void ChangeRole();

    host::Part<host::RectTransform> locator{this, "Bg/Locator"};
    host::Part<UIButton> btnUpgrade{this, "Bg/Buttons/BtnUpgrade"};
    host::Part<UIText> txtUpgrade{this, "Bg/Buttons/BtnUpgrade/Label"};
    host::Part<UIButton> btnExile{this, "Bg/Buttons/BtnCustomExile"};
    host::Part<UIButton> btnPass{this, "Bg/Buttons/BtnPass"};
    host::Ref<AllianceMemberGridViewItem> playerDetail;
};

}  // namespace ruvo
