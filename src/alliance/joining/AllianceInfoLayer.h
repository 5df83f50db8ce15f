#pragma once

#include "alliance/model/AllianceInfo.h"
#include "host/objects/Part.h"
#include "ui/screens/UIButton.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// The own alliance: its details, and the form in which they are changed.
class AllianceInfoLayer : public UIBaseView {
public:
    /// The name of the page. Without one the details are shown.
    static constexpr DataKey<std::string> kSubUI{"kSubUI"};
    /// A new coat of arms for the form.
    static constexpr DataKey<AllianceBadge> kAppliedCoat{"kAppliedCoat"};

    void OnCreated() override;
    void SetData(const Dictionary& data) override;
    void Show() override;

private:
    void InitView();

    host::Part<UIHolder> subHolder{this, "SubUI"};
    host::Part<UIButton> btnCustomClose{this, "BtnCustomClose"};
    std::string currentSubUi;
    std::optional<AllianceBadge> tempCoat;
};

}  // namespace ruvo
