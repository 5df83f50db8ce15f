#pragma once

#include "alliance/joining/AllianceFacts.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// The alliance details page, with a button to join or leave the alliance.
class AllianceDetailSubLayer : public UIBaseView {
public:
    static constexpr DataKey<std::shared_ptr<SimpleAllianceInfo>> kAllianceData{"kAllianceData"};
    static constexpr DataKey<bool> kCanEdit{"kCanEdit"};

    void OnCreated() override;
    void OnEnabled() override;
    void SetData(const Dictionary& data) override;
    void Show() override;

private:
    void UpdateContent();

    host::Part<AllianceFacts> allianceDetails{this, "Bg"};
    host::Part<UIButton> btnEdit{this, "Bg/btnEdit"};
    host::Part<AllianceActionButton> btnFunction{this, "btnFunction"};
    std::shared_ptr<SimpleAllianceInfo> currentAlliance;
    bool canEdit = false;
};

}  // namespace ruvo
