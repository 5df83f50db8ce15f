#include "alliance/joining/AllianceFacts.h"

#include "alliance/AlliancePage.h"
#include "base/Text.h"
#include "definitions/rows/Social.h"
#include "host/ui/EventSystem.h"

namespace ruvo {

namespace {

bool HasNoAlliance() {
    return MyAlliance().AllianceRole() == AllianceRole::kAUnknown;
}

}  // namespace

void AllianceFacts::OnCreated() {
    coat = &AllianceCoatObject::Create(*iconLocator);
}

void AllianceFacts::ShowAlliance(const SimpleAllianceInfo& info, bool shouldShowMemberLimit) {
    txtChief->SetText(info.owner);
    txtMember->SetText(Format(shouldShowMemberLimit ? "{0}/{1}" : "{0}", info.MemberCount(),
                              info.GetLevelData().member));
    txtTrophy->SetText(std::to_string(info.trophies));
    inputIntro->SetText(info.intro);
    inviteModeSelector->SelectMode(info.inviteMode);
    coat->SetView(info.icon, info.alias);
}

void AllianceFacts::SetEditable(bool value) {
    inputIntro->SetInteractable(value);
    inviteModeSelector->SetEditable(value);
}

void AllianceActionButton::OnCreated() {
    UIButton::OnCreated();
    Listen(Clicked, [this] {
        if (!alliance) return;
        if (HasNoAlliance()) {
            MyAlliance().JoinAlliance(*alliance);
        } else {
            MyAlliance().Quit();
        }
    });
}

void AllianceActionButton::OnPointerClick(const host::PointerPtr& pointer) {
    // Ignores clicks right after the popup has opened, since they may have been meant for the
    // screen behind it. This matters because members can leave without confirmation.
    constexpr float minVisibleTime = 0.6f;
    const float visibleTime = host::EventSystem::Current().TopmostPopupAge();
    if (HasNoAlliance() || visibleTime >= minVisibleTime) UIButton::OnPointerClick(pointer);
}

void AllianceActionButton::SetAlliance(std::shared_ptr<const SimpleAllianceInfo> newAlliance) {
    /// Indexed by `AllianceRole`.
    constexpr std::array keys = {"alliance/create/apply", "alliance/create/cancel",
                                 "alliance/info/leave", "alliance/info/leave",
                                 "alliance/info/dismiss"};
    alliance = std::move(newAlliance);
    const auto role = static_cast<std::size_t>(MyAlliance().AllianceRole());
    if (role < keys.size()) Text()->SetTextKey(keys[role]);
    TargetGraphic()->SetColor(role == 0 ? joinColor : leaveColor);
}

}  // namespace ruvo
