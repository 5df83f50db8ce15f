#include "tutorial/model/PopupTutorialMgr.h"

#include <algorithm>

#include "base/Services.h"
#include "connection/model/ServerLink.h"
#include "definitions/StaticDataContainer.h"
#include "player/model/ProfileManager.h"
#include "tutorial/model/TutorialCoupleHandler.h"
#include "tutorial/model/TutorialMgr.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {

namespace {

bool BelongsTo(const TutorialData& row, PopupTutorialMgr::PopupTutorialType type) {
    return row.chapter == static_cast<int32_t>(type);
}

}  // namespace

PopupTutorialMgr::PopupTutorialMgr() {
    signInSubscription = Service<ProfileManager>().OnSignedIn.Subscribe(
        [this](const Player&, const NetProfile&) { AbortLesson(); });
}

void PopupTutorialMgr::AbortLesson() {
    const bool wasRunning = !IsFinish();
    RefreshDataSet(PopupTutorialType::none);
    startingTutorial = false;
    if (wasRunning) OnUnlockControls();
}

bool PopupTutorialMgr::IsFinish(PopupTutorialType type) const {
    const auto& finished = Me().GetFinishPopupTutorial();
    return !OnShowStep.HasListeners() ||
           std::ranges::count(finished, static_cast<int32_t>(type)) > 0 ||
           std::ranges::none_of(Service<StaticDataContainer>().PopupTutorialData(),
                                [&](const TutorialData& row) { return BelongsTo(row, type); });
}

void PopupTutorialMgr::StartLesson(PopupTutorialType type) {
    if (IsFinish(type)) return;
    StartTutorial(type);
    RefreshDataSet(type);
    ShowCurrentTutorialUi();
}

void PopupTutorialMgr::StartTutorial(PopupTutorialType type) {
    if (!IsFinish(type)) startingTutorial = true;
}

void PopupTutorialMgr::ShowCurrentTutorialUi(PopupTutorialType type) {
    if (type != currentTutorialType) RefreshDataSet(type);
    ShowCurrentTutorialUi();
}

void PopupTutorialMgr::RefreshDataSet(PopupTutorialType type) {
    SetHandler(static_cast<int32_t>(PopupTutorialType::CoupleTutorial),
               std::make_unique<TutorialCoupleHandler>());
    dataSet.clear();
    std::ranges::copy_if(Service<StaticDataContainer>().PopupTutorialData(),
                         std::back_inserter(dataSet), [&](const TutorialData& row) {
                             return type != PopupTutorialType::none && BelongsTo(row, type);
                         });
    std::ranges::stable_sort(dataSet, {}, &TutorialData::id);
    currentTutorialType = type;
    currentStep = 1;
}

bool PopupTutorialMgr::IsFinish() const {
    return currentStep > std::ssize(dataSet);
}

const TutorialData& PopupTutorialMgr::GetCurrentTutorialData() const {
    return IsFinish() ? DefaultRow<TutorialData>()
                      : dataSet[static_cast<std::size_t>(currentStep - 1)];
}

void PopupTutorialMgr::ShowCurrentTutorialUi() {
    if (!IsFinish()) OnShowStep();
}

void PopupTutorialMgr::NextStep() {
    if (IsFinish()) return;
    ++currentStep;
    HandleStepChanged();
    if (IsFinish()) {
        OnUnlockControls();
    } else {
        ShowCurrentTutorialUi();
    }
}

void PopupTutorialMgr::HandleStepChanged() {
    if (!IsFinish()) return;
    using enum PopupTutorialType;
    Me().AddFinishPopupTutorial(static_cast<int32_t>(currentTutorialType));
    // The breeding lesson is followed by the lesson about the new egg.
    startingTutorial = currentTutorialType == CoupleTutorial && !IsFinish(RerollTutorail);
    if (currentTutorialType == RerollTutorail) {
        Service<ServerLink>().send(
            C2SPetAdvCoupleTutorialRequest::Build(static_cast<int32_t>(RerollTutorail)));
    }
}

bool IsInTutorial() {
    return !Service<TutorialMgr>().IsFinish() || Service<PopupTutorialMgr>().IsStartingTutorial();
}

}  // namespace ruvo
