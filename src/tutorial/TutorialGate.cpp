#include "tutorial/TutorialGate.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Screen.h"
#include "host/objects/Scenes.h"
#include "host/objects/Templates.h"
#include "host/time/Clock.h"
#include "host/ui/Canvases.h"
#include "tutorial/TutorialUi.h"

namespace ruvo {

namespace {

/// Returns the canvas that draws the object, or null for 3D objects.
host::Canvas* FindSortingCanvas(const host::Node& node) {
    const auto* const rect = host::RectTransform::Of(&node);
    return rect ? rect->GetSortingCanvas() : nullptr;
}

}  // namespace

void TutorialGate::OnCreated() {
    host::EventSystem::SetTouchFilter(this);
    // By this phase, all of the frame's new objects exist, but nothing has been drawn yet.
    Keep(host::Application::Current().Subscribe(host::FramePhase::Particles, [this] {
        if (IsRunning()) Update();
    }));
}

void TutorialGate::Observe(AbstractTutorialMgr& manager) {
    Listen(manager.OnShowStep, [this, &manager] { ShowStep(manager); });
    Listen(manager.OnHideUi, [this, &manager] {
        if (tutorial == &manager) HideUi();
    });
    Listen(manager.OnUnlockControls, [this, &manager] {
        if (tutorial == &manager) HideAndUnlockControls();
    });
}

// Displaying steps

void TutorialGate::ShowStep(AbstractTutorialMgr& manager) {
    const TutorialData* const step = &manager.GetCurrentTutorialData();
    if (!isShowing || step != shownStep) secondsWithoutTarget = 0;
    tutorial = &manager;
    shownStep = step;
    isShowing = true;
    if (!ui) {
        // The UI belongs to the current scene. If the scene closes, the step ends (see `Update`).
        ui = host::CreateFromTemplate("Prefab/Tutorial/TutorialUi").Get<TutorialUi>();
        ui->SetGate(*this);
    }
    UpdateTarget();
    if (IsInputLocked()) OnlyActiveTargetSelectableUi();
    isStepPending = true;
}

void TutorialGate::HideUi() {
    isShowing = isStepPending = false;
    if (ui) ui->HideUi();
}

void TutorialGate::HideAndUnlockControls() {
    HideUi();
    if (ui) ui->GetNode().Destroy();
    ui = nullptr;
    clickSubscription = {};
    currentTargetObj = nullptr;
    targetCanvas = nullptr;
    UnlockControls();
}

void TutorialGate::DisplayStep() {
    ui->ShowStep(tutorial->GetCurrentTutorialData());
    ui->SetBehindPopups(IsStepCovered());
    OnPushUi();
}

void TutorialGate::Update() {
    // The UI is destroyed with its scene, which also ends the step.
    if (!ui) isShowing = isStepPending = false;
    if (!isShowing) return;
    // The target may appear late, or change when a list reuses its cells.
    if (tutorial->FindTargetObj() != currentTargetObj.Get()) ShowStep(*tutorial);
    if (std::exchange(isStepPending, false)) return DisplayStep();
    if (!IsInputLocked()) return;
    LockOtherControls();
    const bool isCovered = IsStepCovered();
    if (ui) ui->SetBehindPopups(isCovered);
    const bool hasPath = !tutorial->GetCurrentTutorialData().objectPath.empty();
    if (hasPath && !currentTargetObj && !isCovered) UpdateTargetTimeout();
}

// Finding the target

void TutorialGate::UpdateTarget() {
    clickSubscription = {};
    currentTargetObj = tutorial->FindTargetObj();
    if (!currentTargetObj) return;
    secondsWithoutTarget = 0;
    targetCanvas = FindSortingCanvas(*currentTargetObj);
    if (auto* const button = currentTargetObj->Get<host::Button>()) {
        clickSubscription = button->Clicked.Subscribe([this] {
            const Subscription once = std::exchange(clickSubscription, {});
            tutorial->NextStep();
        });
    }
}

void TutorialGate::UpdateTargetTimeout() {
    secondsWithoutTarget += Service<host::Clock>().DeltaTime();
    if (secondsWithoutTarget < targetTimeout) return;
    Log::Warning("The tutorial can't find its target " +
                 tutorial->GetCurrentTutorialData().objectPath);
    UnlockControls();
    tutorial->OnTargetTimeout();
}

// Locking controls

void TutorialGate::OnlyActiveTargetSelectableUi() {
    // Re-enables controls that are now above the step, such as those of the previous step's popup.
    std::erase_if(allFoundSelectableList, [this](const auto& found) {
        const bool isFree = found && IsExemptFromLock(found->GetNode());
        if (isFree) found->SetInteractable(true);
        return !found || isFree;
    });
    ActiveAllUiSelectable(false);
    auto* const target = currentTargetObj ? currentTargetObj->Get<host::Selectable>() : nullptr;
    if (target) target->SetInteractable(true);
}

void TutorialGate::LockOtherControls() {
    for (host::Selectable* const control : host::Selectable::AllActive()) {
        const host::Node& node = control->GetNode();
        if (&node != currentTargetObj.Get() && control->IsInteractable() &&
            !IsExemptFromLock(node)) {
            SetControlEnabled(*control, false);
        }
    }
}

void TutorialGate::UnlockControls() {
    ActiveAllUiSelectable(true);
    for (const auto& found : std::exchange(allFoundSelectableList, {})) {
        if (found) found->SetInteractable(true);
    }
    OnControlsUnlocked();
}

void TutorialGate::ActiveAllUiSelectable(bool active) {
    for (host::Selectable* const found : host::Selectable::AllActive()) {
        if (!IsExemptFromLock(found->GetNode())) SetControlEnabled(*found, active);
    }
}

void TutorialGate::SetControlEnabled(host::Selectable& control, bool value) {
    control.SetInteractable(value);
    if (std::ranges::count(allFoundSelectableList, &control, &host::Ref<host::Selectable>::Get) ==
        0) {
        allFoundSelectableList.emplace_back(&control);
    }
}

bool TutorialGate::CanPress(const host::Node& node) const {
    // Touches on a list's cells go to the list, so the target's ancestors are allowed, too.
    return !IsInputLocked() || IsExemptFromLock(node) ||
           (currentTargetObj && currentTargetObj->IsInSubtreeOf(node));
}

bool TutorialGate::CanDrag(const host::Node& node) const {
    if (!IsInputLocked() || IsExemptFromLock(node)) return true;
    return tutorial->GetCurrentTutorialData().type == Def::TutorialType::Drag && CanPress(node);
}

// Objects above the step

bool TutorialGate::IsInFrontOfStep(const host::Node& node) const {
    const host::Canvas* const canvas = FindSortingCanvas(node);
    return canvas && canvas != targetCanvas.Get() &&
           canvas->SortingOrder() > TutorialUi::defaultSortingOrder;
}

bool TutorialGate::IsStepCovered() const {
    // Popups, cutscenes and the chat receive touches on the whole screen, so checking the centre is
    // enough.
    const host::Graphic* const topGraphic = Service<host::Canvases>().HitTest(
        Service<host::Screen>().Size() / 2.0f, ui ? FindSortingCanvas(ui->GetNode()) : nullptr);
    return topGraphic && IsInFrontOfStep(topGraphic->GetNode());
}

bool TutorialGate::IsExemptFromLock(const host::Node& node) const {
    return (ui && node.IsInSubtreeOf(ui->GetNode())) || IsInFrontOfStep(node);
}

}  // namespace ruvo
