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

void AllianceFacts::ShowAlliance(const SimpleAllianceInfo& info, bool showsLimit) {
    txtChief->SetText(info.owner);
    txtMember->SetText(
        Format(showsLimit ? "{0}/{1}" : "{0}", info.MemberCount(), info.LevelData().member));
    txtTrophy->SetText(std::to_string(info.trophies));
    inputIntro->SetText(info.intro);
    modeSelection->Select(info.enrollMode);
    coat->SetView(info.icon, info.alias);
}

void AllianceFacts::SetEditable(bool value) {
    inputIntro->SetInteractable(value);
    modeSelection->SetEditable(value);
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
    constexpr float shortestLook = 0.6f;
    const float seenFor = host::EventSystem::Current().SecondsSinceFocused();
    if (HasNoAlliance() || seenFor >= shortestLook) UIButton::OnPointerClick(pointer);
}

void AllianceActionButton::ShowAction(std::shared_ptr<const SimpleAllianceInfo> shown) {
    /// Indexed by `AllianceRole`.
    constexpr std::array keys = {"alliance/create/apply", "alliance/create/cancel",
                                 "alliance/info/leave", "alliance/info/leave",
                                 "alliance/info/dismiss"};
    alliance = std::move(shown);
    const auto role = static_cast<std::size_t>(MyAlliance().AllianceRole());
    if (role < keys.size()) Text()->SetLangKey(keys[role]);
    TargetGraphic()->SetColor(role == 0 ? joinColor : leaveColor);
}

}  // namespace ruvo
