#pragma once

#include "alliance/coat/AllianceCoatObject.h"
#include "alliance/joining/AllianceModeSelection.h"
#include "host/ui/InputField.h"

namespace ruvo {

/// An alliance's card, on which its leader can change the introduction and who can join.
class AllianceFacts : public host::Component {
public:
    void OnCreated() override;

    /// The members are counted against their limit, if that is to be shown.
    void ShowAlliance(const SimpleAllianceInfo& info, bool showsLimit);
    void SetEditable(bool value);

    const std::string& Introduction() const { return inputIntro->GetText(); }
    AllianceInviteMode Mode() const { return selection->Mode(); }

private:
    host::Part<UIText> txtChief{this, "AllianceChief/UIText"};
    host::Part<UIText> txtMember{this, "AllianceMember/UIText"};
    host::Part<UIText> txtTrophy{this, "AllianceTrophy/UIText"};
    host::Part<AllianceModeSelection> selection{this, "AllianceStatus/Selection"};
    host::Part<host::InputField> inputIntro{this, "AllianceIntro/InputField"};
    host::Part<host::RectTransform> iconLocator{this, "IconLocator"};
    host::Ref<AllianceCoatObject> coat;
};

/// What the player can do about an alliance: join it when in none, and otherwise withdraw, leave or
/// dissolve the own one.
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
