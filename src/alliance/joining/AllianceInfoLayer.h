#pragma once

#include "alliance/model/AllianceInfo.h"
#include "host/objects/Part.h"
#include "ui/screens/UIButton.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// The screen for viewing and editing the details of the player's alliance.
class AllianceInfoLayer : public UIBaseView {
public:
    /// Key for the name of the initial page. Defaults to the details page.
    static constexpr DataKey<std::string> kSubUI{"kSubUI"};
    /// Key for the edited coat of arms, if any. Ignored if the initial page is the details page.
    static constexpr DataKey<CoatOfArms> kAppliedCoat{"kAppliedCoat"};

    void OnCreated() override;
    void SetData(const Dictionary& data) override;
    void Show() override;

private:
    void InitView();

    host::Part<UIHolder> subHolder{this, "SubUI"};
    host::Part<UIButton> btnCustomClose{this, "BtnCustomClose"};
    std::string currentSubUi;
    std::optional<CoatOfArms> tempCoat;
};

}  // namespace ruvo
