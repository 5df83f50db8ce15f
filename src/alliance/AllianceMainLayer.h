#pragma once

#include "alliance/AlliancePage.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The screen for everything about alliances. It has the title and the way back, and shows one page
/// inside: members begin with the alliance's own page, others with the search.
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
    void OnAsked();
    void OnJoined(bool isNew);
    /// One step back in the innermost holder that has another page.
    void GoBack();
    /// Home, since the pages are no longer the player's.
    void Leave();

    host::Part<UIHolder> subHolder{this, "Content/Container"};
    host::Part<UIButton> btnClose{this, "BtnCustomClose"};
    host::Part<UIText> txtTitle{this, "AnimatedTitle/Image (1)/txtTitle"};
    host::Part<host::Node> imgTitleDeco{this, "AnimatedTitle/Image (1)"};
    host::Part<host::Node> currencyGroup{this, "AnimatedTitle/CommonCurrencyGroup"};

    /// Whether the pages inside are those for members.
    bool showsMembership = false;
};

}  // namespace ruvo
