#pragma once

#include "alliance/AlliancePopups.h"
#include "alliance/coat/AllianceCoatObject.h"

namespace ruvo {

/// The popup for creating an alliance. If its type is `HUDType::kTrueFalse`, it asks the player to
/// confirm the cost. For other types, it reports that the alliance has been created.
class AllianceCreateConfirmHUD : public AllianceCommonHUD {
public:
    static constexpr auto kTemplate = Def::AllianceCreateConfirmHUD;
    static constexpr DataKey<std::string> kAllianceName{"kAllianceName"};
    static constexpr DataKey<CoatOfArms> kAllianceCoat{"kAllianceCoat"};

    void OnCreated() override;
    void setData(const Dictionary& data) override;
    void updateHUD() override;

private:
    host::Part<host::Node> confirmContent{this, "Bg/Content/Confirm"};
    host::Part<UIText> txtCoin{this, "Bg/Content/Confirm/txtCoins"};
    host::Part<UIText> txtBot{this, "Bg/Content/Confirm/txtBot"};
    host::Part<host::Image> coinIcon{this, "Bg/Content/Confirm/Coins"};
    host::Part<host::RectTransform> rectLogoLocator{this, "Bg/Content/Created/AllianceCoat"};
    host::Part<UIText> txtDes{this, "Bg/Content/Created/UIText"};
    host::Ref<AllianceCoatObject> coat;
    std::string allianceName;
};

}  // namespace ruvo
