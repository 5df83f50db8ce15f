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

/// None for what stands in the world.
host::Canvas* CanvasOf(const host::Node& node) {
    const auto* const rect = host::RectTransform::Of(&node);
    return rect ? rect->GetSortingCanvas() : nullptr;
}

}  // namespace

void TutorialGate::OnCreated() {
    host::EventSystem::SetGuard(this);
    // What has come in this frame stands in its place by then, and nobody has seen it yet.
    Keep(host::Application::Current().During(host::FramePhase::Particles, [this] {
        if (IsRunning()) TakeTurn();
    }));
}

void TutorialGate::Follow(AbstractTutorialMgr& mgr) {
    Listen(mgr.OnShowStep, [this, &mgr] { ShowStep(mgr); });
    Listen(mgr.OnHideUi, [this, &mgr] {
        if (tutorial == &mgr) HideUi();
    });
    Listen(mgr.OnRelease, [this, &mgr] {
        if (tutorial == &mgr) Release();
    });
}

// Showing

void TutorialGate::ShowStep(AbstractTutorialMgr& mgr) {
    const TutorialData* const step = &mgr.GetCurrentTutorialData();
    if (!isShowing || step != shownStep) missingFor = 0;
    tutorial = &mgr;
    shownStep = step;
    isShowing = true;
    if (!ui) {
        // The scene may be at its end already, and takes it along.
        ui = host::CreateFromTemplate("Prefab/Tutorial/TutorialUi").Get<TutorialUi>();
        ui->SetGate(*this);
    }
    FindTarget();
    if (IsLocking()) OnlyActiveTargetSelectableUi();
    isNew = true;
}

void TutorialGate::HideUi() {
    isShowing = isNew = false;
    if (ui) ui->HideUi();
}

void TutorialGate::Release() {
    HideUi();
    if (ui) ui->GetNode().Destroy();
    ui = nullptr;
    click = {};
    currentTargetObj = nullptr;
    stage = nullptr;
    Unlock();
}

void TutorialGate::PushUi() {
    ui->ChangeUI(tutorial->GetCurrentTutorialData());
    ui->SetBehind(IsCovered());
    OnPushUi();
}

void TutorialGate::TakeTurn() {
    // With its scene, the step is gone.
    if (!ui) isShowing = isNew = false;
    if (!isShowing) return;
    // Targets come late, and lists use their cells again for other rows.
    if (tutorial->FindTargetObj() != currentTargetObj.Get()) ShowStep(*tutorial);
    if (std::exchange(isNew, false)) return PushUi();
    if (!IsLocking()) return;
    LockOthers();
    const bool isCovered = IsCovered();
    if (ui) ui->SetBehind(isCovered);
    const bool hasPath = !tutorial->GetCurrentTutorialData().objectPath.empty();
    if (hasPath && !currentTargetObj && !isCovered) WaitForTarget();
}

// The target

void TutorialGate::FindTarget() {
    click = {};
    currentTargetObj = tutorial->FindTargetObj();
    if (!currentTargetObj) return;
    missingFor = 0;
    stage = CanvasOf(*currentTargetObj);
    if (auto* const button = currentTargetObj->Get<host::Button>()) {
        click = button->Clicked.Subscribe([this] {
            const Subscription once = std::exchange(click, {});
            tutorial->NextStep();
        });
    }
}

void TutorialGate::WaitForTarget() {
    missingFor += Service<host::Clock>().DeltaTime();
    if (missingFor < patience) return;
    Log::Warning("The guide misses " + tutorial->GetCurrentTutorialData().objectPath);
    Unlock();
    tutorial->OnTargetLost();
}

// Locking

void TutorialGate::OnlyActiveTargetSelectableUi() {
    // The popup of the step before may lie over this one.
    std::erase_if(allFoundSelectableList, [this](const auto& found) {
        const bool isFree = found && IsFree(found->GetNode());
        if (isFree) found->SetInteractable(true);
        return !found || isFree;
    });
    ActiveAllUiSelectable(false);
    auto* const target = currentTargetObj ? currentTargetObj->Get<host::Selectable>() : nullptr;
    if (target) target->SetInteractable(true);
}

void TutorialGate::LockOthers() {
    for (host::Selectable* const control : host::Selectable::AllActive()) {
        const host::Node& node = control->GetNode();
        if (&node != currentTargetObj.Get() && control->IsInteractable() && !IsFree(node)) {
            SetUsable(*control, false);
        }
    }
}

void TutorialGate::Unlock() {
    ActiveAllUiSelectable(true);
    for (const auto& found : std::exchange(allFoundSelectableList, {})) {
        if (found) found->SetInteractable(true);
    }
    OnUnlocked();
}

void TutorialGate::ActiveAllUiSelectable(bool active) {
    for (host::Selectable* const found : host::Selectable::AllActive()) {
        if (!IsFree(found->GetNode())) SetUsable(*found, active);
    }
}

void TutorialGate::SetUsable(host::Selectable& control, bool value) {
    control.SetInteractable(value);
    if (std::ranges::count(allFoundSelectableList, &control, &host::Ref<host::Selectable>::Get) ==
        0) {
        allFoundSelectableList.emplace_back(&control);
    }
}

bool TutorialGate::MayPress(const host::Node& node) const {
    // Lists hear for their cells.
    return !IsLocking() || IsFree(node) || (currentTargetObj && currentTargetObj->IsInside(node));
}

bool TutorialGate::MayDrag(const host::Node& node) const {
    if (!IsLocking() || IsFree(node)) return true;
    return tutorial->GetCurrentTutorialData().type == Def::TutorialType::Drag && MayPress(node);
}

// What lies over the step

bool TutorialGate::LiesOverStep(const host::Node& node) const {
    const host::Canvas* const canvas = CanvasOf(node);
    return canvas && canvas != stage.Get() && canvas->SortingOrder() > TutorialUi::aboveScreens;
}

bool TutorialGate::IsCovered() const {
    // Popups, films and the chat take the touches of the whole screen.
    const host::Graphic* const front = Service<host::Canvases>().FindAt(
        Service<host::Screen>().Size() / 2.0f, ui ? CanvasOf(ui->GetNode()) : nullptr);
    return front && LiesOverStep(front->GetNode());
}

bool TutorialGate::IsFree(const host::Node& node) const {
    return (ui && node.IsInside(ui->GetNode())) || LiesOverStep(node);
}

}  // namespace ruvo
