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
    for (V2UIButton* const button : mainButtons->GetAllBelow<V2UIButton>()) {
        Listen(button->Clicked, [this, button] {
            ResetButtonAppearance();
            button->OnTint(host::white);
        });
    }
    auto& bus = NotificationHelper::Instance();
    Keep(bus.On(NotificationDef::kEventOnUIChanged, [this] { RefreshMarks(); }));
    Keep(bus.On(NotificationDef::kEventOnUISelectedChanged, [this] { ResetButtonAppearance(); }));
    Listen(Me().Ruvos().OnRuvoChanged, [this](const RuvoList&) { RefreshMarks(); });
    const auto followAlliance = [this](auto& event) {
        Listen(event, [this](const auto&...) { RefreshGuildMark(); });
    };
    followAlliance(Me().Alliance().OnAllianceStatusChanged);
    followAlliance(Me().Alliance().OnAllianceMemberChanged);
    followAlliance(Me().Alliance().OnAllianceInfoChanged);
    RefreshMarks();
}

void HomeDefaultOverlay::OnEnabled() {
    Start(WatchNests());
}

host::Routine HomeDefaultOverlay::WatchNests() {
    while (true) {
        co_await host::RealSeconds(1);
        RefreshBreedingMark();
    }
}

void HomeDefaultOverlay::ResetButtonAppearance() {
    for (V2UIButton* const button : mainButtons->GetAllBelow<V2UIButton>()) {
        button->OnTint({0, 0, 0, 1});
    }
    teamPanel->GetNode().SetActive(true);
    RefreshMarks();
}

void HomeDefaultOverlay::RefreshMarks() {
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
    ShowBadge(imgCastleMark, isReady);
    ShowBadge(imgHatchMark, isReady);
}

void HomeDefaultOverlay::RefreshBattleMark() {
    const bool isCaptured =
        !Me().Ruvos()
             .GetAllRuvo([](const Ruvo& ruvo) { return ruvo.Status() == RuvoStatus::kKidnapped; })
             .empty();
    ShowBadge(imgBattleMark, isCaptured);
    ShowBadge(imgRealtimeMark, isCaptured);
}

void HomeDefaultOverlay::RefreshGuildMark() {
    const AllianceManager& alliance = Me().Alliance();
    ShowBadge(imgGuildMark,
              alliance.FullInfo() && (alliance.HasNewComment() || alliance.HasNewInvitation()));
}

void HomeDefaultOverlay::Show() {
    ResetButtonAppearance();
    Slide(0, 0.3f, [this] { UIBaseView::Show(); }, {});
}

void HomeDefaultOverlay::Hide() {
    // What can't be seen doesn't slide, and at the scene's end nothing does.
    if (!GetNode().IsActiveInHierarchy()) return UIBaseView::Hide();
    constexpr float below = -300;
    // Whoever comes home to another screen hasn't seen it.
    Slide(below, HasStarted() ? 0.6f : 0, {}, [this] { UIBaseView::Hide(); });
}

void HomeDefaultOverlay::Slide(float height, float seconds, std::function<void()> onStart,
                               std::function<void()> onEnd) {
    for (host::TweenHandle& before : sliding) before.Stop();
    sliding[0] = host::Play(host::MoveY(*imgBlack, height, seconds));
    sliding[1] = host::Play(host::MoveY(*bottomlayer, height, seconds)
                                .OnStart(std::move(onStart))
                                .Then(std::move(onEnd)));
}

}  // namespace ruvo
