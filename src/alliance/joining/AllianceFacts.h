#pragma once

#include "alliance/coat/AllianceCoatObject.h"
#include "alliance/joining/AllianceModeSelection.h"
#include "host/ui/InputField.h"

namespace ruvo {

/// A panel that shows an alliance's details. The introduction and the invite mode can be made
/// editable.
class AllianceFacts : public host::Component {
public:
    void OnCreated() override;

    /// Shows an alliance's details, optionally including the maximum number of members.
    void ShowAlliance(const SimpleAllianceInfo& info, bool shouldShowMemberLimit);
    void SetEditable(bool value);

    const std::string& Introduction() const { return inputIntro->GetText(); }
    AllianceInviteMode Mode() const { return inviteModeSelector->Mode(); }

private:
    host::Part<UIText> txtChief{this, "AllianceChief/UIText"};
    host::Part<UIText> txtMember{this, "AllianceMember/UIText"};
    host::Part<UIText> txtTrophy{this, "AllianceTrophy/UIText"};
    host::Part<AllianceModeSelection> inviteModeSelector{this, "AllianceStatus/Selection"};
    host::Part<host::InputField> inputIntro{this, "AllianceIntro/InputField"};
    host::Part<host::RectTransform> iconLocator{this, "IconLocator"};
    host::Ref<AllianceCoatObject> coat;
};

/// A button that joins, leaves or disbands an alliance, or withdraws an application, depending on
/// the player's role.
class AllianceActionButton : public UIButton {
public:
    void OnCreated() override;
    void OnPointerClick(const host::PointerPtr& pointer) override;

    void SetAlliance(std::shared_ptr<const SimpleAllianceInfo> newAlliance);

private:
    std::shared_ptr<const SimpleAllianceInfo> alliance;
    host::Color joinColor, leaveColor;

public:
    static constexpr auto fields =
        Fields(Field("joinColor", &AllianceActionButton::joinColor),
               Field("leaveColor", &AllianceActionButton::leaveColor), UIButton::fields);
};

}  // namespace ruvo
