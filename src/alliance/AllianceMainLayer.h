#pragma once

#include "alliance/AlliancePage.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The main alliance screen, with a title, a back button and the current page. Members start on the
/// overview, other players on the search page.
class AllianceMainLayer : public UIBaseView {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;
    void Hide() override;

private:
    void UpdateSubView();
    void ApplySetting(const AllianceUISetting& setting);
    void OnAllianceStatusChanged(AllianceStatus status, AllianceRole before);
    void OnApplied();
    void OnJoined(bool isNew);
    /// Goes back one page in the innermost holder that has a previous page.
    void GoBack();
    /// Returns to the home screen after the membership has ended.
    void ReturnToHome();

    host::Part<UIHolder> subHolder{this, "Content/Container"};
    host::Part<UIButton> btnClose{this, "BtnCustomClose"};
    host::Part<UIText> txtTitle{this, "AnimatedTitle/Image (1)/txtTitle"};
    host::Part<host::Node> imgTitleDeco{this, "AnimatedTitle/Image (1)"};
    host::Part<host::Node> currencyGroup{this, "AnimatedTitle/CommonCurrencyGroup"};

    /// True if the member pages are shown.
    bool isShowingMemberPages = false;
};

}  // namespace ruvo
