#pragma once

#include "alliance/AlliancePage.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The main alliance screen, which hosts the alliance pages below a shared title bar.
class AllianceMainLayer : public UIBaseView {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;
    void Hide() override;

private:
    void UpdateSubView();
    void ApplySetting(const AllianceUISetting& setting);
    void OnAllianceStatusChanged(AllianceStatus status, AllianceRole previousRole);
    void OnApplicationSent();
    void OnJoined(bool isNewMember);
    /// Navigates back in the innermost visible `UIHolder` that has a previous page.
    void GoBack();
    /// Returns to the home screen when the player's membership ends or application is withdrawn.
    void ReturnToHomeScreen();

    host::Part<UIHolder> subHolder{this, "Content/Container"};
    host::Part<UIButton> btnClose{this, "BtnCustomClose"};
    host::Part<UIText> txtTitle{this, "AnimatedTitle/Image (1)/txtTitle"};
    host::Part<host::Node> imgTitleDeco{this, "AnimatedTitle/Image (1)"};
    host::Part<host::Node> currencyGroup{this, "AnimatedTitle/CommonCurrencyGroup"};

    /// True if the screen shows the pages for alliance members.
    bool isShowingMemberPages = false;
};

}  // namespace ruvo
