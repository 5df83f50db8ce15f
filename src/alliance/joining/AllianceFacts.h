#pragma once

#include "alliance/coat/AllianceCoatObject.h"
#include "alliance/joining/AllianceModeSelection.h"
#include "host/ui/InputField.h"

namespace ruvo {

/// The details of an alliance. The introduction and the invite mode can be made editable.
class AllianceFacts : public host::Component {
public:
    void OnCreated() override;

    /// Shows an alliance. If `showsLimit` is true, also shows the maximum number of members.
    void ShowAlliance(const SimpleAllianceInfo& info, bool showsLimit);
    void SetEditable(bool value);

    const std::string& Introduction() const { return inputIntro->GetText(); }
    AllianceInviteMode Mode() const { return modeSelection->Mode(); }

private:
    host::Part<UIText> txtChief{this, "AllianceChief/UIText"};
    host::Part<UIText> txtMember{this, "AllianceMember/UIText"};
    host::Part<UIText> txtTrophy{this, "AllianceTrophy/UIText"};
    host::Part<AllianceModeSelection> modeSelection{this, "AllianceStatus/Selection"};
    host::Part<host::InputField> inputIntro{this, "AllianceIntro/InputField"};
    host::Part<host::RectTransform> iconLocator{this, "IconLocator"};
    host::Ref<AllianceCoatObject> coat;
};

/// A button that joins an alliance, withdraws the player's application, or leaves or disbands the
/// alliance, depending on the player's role.
class AllianceActionButton : public UIButton {
public:
    void OnCreated() override;
    void OnPointerClick(const host::PointerPtr& pointer) override;

    void ShowAction(std::shared_ptr<const SimpleAllianceInfo> shown);

private:
    std::shared_ptr<const SimpleAllianceInfo> alliance;
    host::Color joinColor, leaveColor;

public:
    static constexpr auto fields =
        Fields(Field("joinColor", &AllianceActionButton::joinColor),
               Field("leaveColor", &AllianceActionButton::leaveColor), UIButton::fields);
};

}  // namespace ruvo
