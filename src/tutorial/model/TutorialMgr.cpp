#include "tutorial/model/TutorialMgr.h"

#include <algorithm>

#include "app/model/Settings.h"
#include "base/Log.h"
#include "base/Services.h"
#include "base/Text.h"
#include "connection/model/ServerLink.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "host/objects/Scenes.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"
#include "wire/messages/AccountRequests.h"

namespace ruvo {

namespace {

/// The steps at which the tutorial pauses until the game calls `ResumeTutorial`.
constexpr std::array<int32_t, 5> pauseTutorialList = {
    TutorialMgr::StartBattle, TutorialMgr::BattleSelectIntro, TutorialMgr::FinishBattleIntro,
    TutorialMgr::FinishBattleResult, TutorialMgr::FinishGetEgg};

auto GetTutorialRows() {
    return Service<StaticDataContainer>().GetTutorialData();
}

int32_t GetTutorialRowCount() {
    return GetTutorialRows().Count();
}

bool IsInChapter(int32_t step, int32_t chapter) {
    return GetTutorialRows()[step].chapter == chapter;
}

bool HasEggInNest(const Player& player) {
    const auto isInNest = [](const Ruvo& ruvo) {
        return ruvo.Status() == RuvoStatus::kLocateHatch;
    };
    return !player.Ruvos().GetAllRuvo(isInNest).empty();
}

}  // namespace

TutorialMgr::TutorialMgr() {
    auto& profiles = Service<ProfileManager>();
    signInSubscription = profiles.OnSignedIn.Subscribe(
        [this](const Player& player, const NetProfile&) { InitTutorial(player); });
    if (profiles.IsSignedIn()) InitTutorial(profiles.Me());
}

bool TutorialMgr::IsFinish() const {
    return currentStep >= GetTutorialRowCount();
}

void TutorialMgr::InitTutorial(const Player& player) {
    isPauseTutorial = false;
    currentSpecialHandle = SpecialDataSet::none;

    const int32_t end = std::max(GetTutorialRowCount(), 1);
    const int32_t storedStep =
        Service<Settings>().shouldRestartTutorial ? 1 : player.TutorialStep();
    currentStep = skipTutorial ? end : std::clamp(storedStep, 1, end);
    // If the first egg is still in the nest, the tutorial continues there, because later steps
    // require the egg to have hatched.
    if (IsBeforeFirstHatching() && currentStep >= introduceHatch && HasEggInNest(player)) {
        currentStep = EnterHatchery;
        return;
    }
    while (!IsFinish() && GetTutorialRows()[currentStep].skipChapter) ++currentStep;
    if (IsFinish()) return;
    if (player.ResumeDungeonID() == 0 && IsInChapter(currentStep, Battle)) {
        currentStep = std::min<int32_t>(introduceHatch, end);
    }
    if (IsFinish()) return;
    const int32_t chapter = GetTutorialRows()[currentStep].chapter;
    while (currentStep > 1 && IsInChapter(currentStep - 1, chapter)) --currentStep;
}

const TutorialData& TutorialMgr::GetCurrentTutorialData() const {
    if (currentSpecialHandle != SpecialDataSet::none) {
        return specialHandleData.at(static_cast<std::size_t>(currentSpecialHandle));
    }
    return IsFinish() ? DefaultRow<TutorialData>() : GetTutorialRows()[currentStep];
}

void TutorialMgr::NextStep() {
    if (currentSpecialHandle != SpecialDataSet::none) return EndSpecialUi();
    if (!IsFinish()) GoToStep(currentStep + 1);
}

void TutorialMgr::GoToStep(int32_t step) {
    Log::Info(Format("{0}~~~~~~~~~~~~~~~~~~~ Next tutorial ~~~~~~~~~~~~~~~~~~", currentStep));
    currentStep = step;
    Me().SetTutorialStep(currentStep);
    Service<ServerLink>().send(C2STutorialUpdateRequest::Build(currentStep));
    if (IsFinish()) {
        OnUnlockControls();
        OnTutorialEnd();
        return;
    }
    if (std::ranges::count(pauseTutorialList, currentStep) > 0) {
        PauseTutorial();
        // The player finishes the battle and returns home without the guide.
        const bool isUnguided =
            currentStep == FinishBattleIntro || currentStep == FinishBattleResult;
        if (isUnguided) OnUnlockControls();
    } else {
        ShowCurrentTutorialUi();
    }
    if (auto* const handler = CurrentHandler()) handler->OnTutorialStepChanged(currentStep);
    OnStepChanged(currentStep);
}

void TutorialMgr::OnBattleResult() {
    if (IsFinish() || GetCurrentTutorialData().chapter != Battle) return;
    // The battle may end before the guide has explained everything.
    if (currentStep < FinishBattleIntro) return GoToStep(FinishBattleResult);
    ResumeTutorial(FinishBattleIntro);
}

void TutorialMgr::ShowCurrentTutorialUi() {
    if (IsFinish() || isPauseTutorial) return;
    if (GetCurrentTutorialData().chapter == Battle &&
        !Service<host::Scenes>().Find(Def::SceneMainGame2)) {
        PauseTutorial();
    } else {
        OnShowStep();
    }
}

void TutorialMgr::PauseTutorial() {
    isPauseTutorial = true;
    OnHideUi();
}

void TutorialMgr::ResumeTutorial(int32_t step) {
    if (step != currentStep) return;
    isPauseTutorial = false;
    ShowCurrentTutorialUi();
}

void TutorialMgr::RetryStep() {
    if (IsFinish() || !isPauseTutorial || currentSpecialHandle != SpecialDataSet::none) return;
    const auto hasTarget = [](int32_t step) {
        const std::string& path = GetTutorialRows()[step].objectPath;
        return !path.empty() && Service<host::Scenes>().FindNodeByPath(path);
    };
    int32_t step = currentStep - 1;
    while (step > 1 && !hasTarget(step)) --step;
    isPauseTutorial = false;
    PushSpecificUi(step);
}

void TutorialMgr::PushSpecificUi(int32_t step) {
    if (step < 1 || step >= GetTutorialRowCount()) return;
    Log::Info(Format("PushSpecificUi:{0}", step));
    currentStep = step;
    ShowCurrentTutorialUi();
}

void TutorialMgr::PushSpecialUi(SpecialDataSet type) {
    const auto index = static_cast<int32_t>(type);
    if (index < 0 || index >= std::ssize(specialHandleData)) return;
    currentSpecialHandle = type;
    OnShowStep();
}

void TutorialMgr::EndSpecialUi() {
    const auto endedStep = std::exchange(currentSpecialHandle, SpecialDataSet::none);
    if (endedStep != SpecialDataSet::none) OnUnlockControls();
}

}  // namespace ruvo
