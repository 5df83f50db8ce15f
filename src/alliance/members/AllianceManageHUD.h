#pragma once

#include "alliance/members/AllianceMemberGridViewItem.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// What those who lead can do about a member.
class AllianceManageHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::AllianceManageHUD;
    static constexpr DataKey<std::shared_ptr<AllianceProfile>> kAllianceMember{"kAllianceMember"};

    void OnCreated() override;
    void OnEnabled() override;
    void setData(const Dictionary& data) override;
    void Show() override;

private:
    /// Others may change the member's role meanwhile, or the player's, or send either away.
    void Follow();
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
