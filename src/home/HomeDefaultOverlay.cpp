#include "home/HomeDefaultOverlay.h"

#include <algorithm>

#include "alliance/model/AllianceManager.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/ServerTime.h"
#include "host/ui/Tweens.h"
#include "player/model/ProfileManager.h"
#include "ui/widgets/Badge.h"

namespace ruvo {

void HomeDefaultOverlay::OnCreated() {
    UIBaseView::OnCreated();
    for (V2UIButton* const button : mainButtonContainer->GetAllInChildren<V2UIButton>()) {
        Listen(button->Clicked, [this, button] {
            ResetButtonAppearance();
            button->OnTint(host::white);
        });
    }
    auto& bus = NotificationHelper::Instance();
    Keep(bus.On(NotificationDef::kEventOnUIChanged, [this] { RefreshBadges(); }));
    Keep(bus.On(NotificationDef::kEventOnUISelectedChanged, [this] { ResetButtonAppearance(); }));
    Listen(Me().Ruvos().OnRuvoChanged, [this](const RuvoList&) { RefreshBadges(); });
    const auto followAlliance = [this](auto& event) {
        Listen(event, [this](const auto&...) { RefreshGuildMark(); });
    };
    followAlliance(Me().Alliance().OnAllianceStatusChanged);
    followAlliance(Me().Alliance().OnAllianceMemberChanged);
    followAlliance(Me().Alliance().OnAllianceInfoChanged);
    RefreshBadges();
}

void HomeDefaultOverlay::OnEnabled() {
    Start(PollNests());
}

host::Coroutine HomeDefaultOverlay::PollNests() {
    while (true) {
        co_await host::RealSeconds(1);
        RefreshBreedingMark();
    }
}

void HomeDefaultOverlay::ResetButtonAppearance() {
    for (V2UIButton* const button : mainButtonContainer->GetAllInChildren<V2UIButton>()) {
        button->OnTint({0, 0, 0, 1});
    }
    teamPanel->GetNode().SetActive(true);
    RefreshBadges();
}

void HomeDefaultOverlay::RefreshBadges() {
    if (!Service<ProfileManager>().IsSignedIn()) return;
    RefreshBreedingMark();
    RefreshBattleMark();
    RefreshGuildMark();
}

void HomeDefaultOverlay::RefreshBreedingMark() {
    const int64_t now = Service<ServerTime>().NowTicks();
    const bool isReady =
        !Me().Ruvos()
             .GetAllRuvo([&](const Ruvo& ruvo) {
                 return ruvo.Status() == RuvoStatus::kLocateHatch && ruvo.HatchTimeStamp() <= now;
             })
             .empty();
    SetBadgeVisible(imgCastleMark, isReady);
    SetBadgeVisible(imgHatchMark, isReady);
}

void HomeDefaultOverlay::RefreshBattleMark() {
    const bool isCaptured =
        !Me().Ruvos()
             .GetAllRuvo([](const Ruvo& ruvo) { return ruvo.Status() == RuvoStatus::kKidnapped; })
             .empty();
    SetBadgeVisible(imgBattleMark, isCaptured);
    SetBadgeVisible(imgRealtimeMark, isCaptured);
}

void HomeDefaultOverlay::RefreshGuildMark() {
    const AllianceManager& alliance = Me().Alliance();
    SetBadgeVisible(imgGuildMark, alliance.GetFullInfo() &&
                                      (alliance.HasNewComment() || alliance.HasNewInvitation()));
}

void HomeDefaultOverlay::Show() {
    ResetButtonAppearance();
    SlideMenu(0, 0.3f, [this] { UIBaseView::Show(); }, {});
}

void HomeDefaultOverlay::Hide() {
    // Skips the animation if the menu isn't visible or the scene is closing.
    if (!GetNode().IsActiveInHierarchy()) return UIBaseView::Hide();
    constexpr float hiddenHeight = -300;
    // If the scene opens with another screen, the menu is hidden immediately.
    SlideMenu(hiddenHeight, HasStarted() ? 0.6f : 0, {}, [this] { UIBaseView::Hide(); });
}

void HomeDefaultOverlay::SlideMenu(float height, float seconds, std::function<void()> onStart,
                                   std::function<void()> onEnd) {
    for (host::TweenHandle& tween : slideTweens) tween.Stop();
    slideTweens[0] = host::Play(host::MoveY(*imgBlack, height, seconds));
    slideTweens[1] = host::Play(host::MoveY(*bottomlayer, height, seconds)
                                    .OnStart(std::move(onStart))
                                    .Then(std::move(onEnd)));
}

}  // namespace ruvo
