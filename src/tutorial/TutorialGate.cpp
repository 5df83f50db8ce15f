#include "tutorial/TutorialGate.h"

#include <algorithm>

#include "base/Services.h"
#include "host/objects/Scenes.h"
#include "host/objects/Templates.h"
#include "tutorial/TutorialUi.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

void TutorialGate::Follow(AbstractTutorialMgr& mgr) {
    Listen(mgr.OnShowStep, [this, &mgr] { ShowStep(mgr); });
    Listen(mgr.OnHideUi, [this, &mgr] {
        if (tutorial == &mgr) HideUi();
    });
    Listen(mgr.OnRelease, [this, &mgr] {
        if (tutorial == &mgr) Release();
    });
}

void TutorialGate::ShowStep(AbstractTutorialMgr& mgr) {
    tutorial = &mgr;
    isShowing = true;
    OnlyActiveTargetSelectableUi();
    pushing.Stop();
    pushing = Start(PushUi());
}

void TutorialGate::HideUi() {
    isShowing = false;
    pushing.Stop();
    if (ui) ui->HideUi();
}

void TutorialGate::Release() {
    HideUi();
    if (ui) ui->GetNode().Destroy();
    ui = nullptr;
    click = {};
    currentTargetObj = nullptr;
    ActiveAllUiSelectable(true);
    for (const auto& found : std::exchange(allFoundSelectableList, {})) {
        if (found) found->SetInteractable(true);
    }
}

host::Routine TutorialGate::PushUi() {
    co_await host::EndOfFrame();
    if (!ui) {
        ui = host::CreateFromTemplate("Prefab/Tutorial/TutorialUi").Get<TutorialUi>();
        ui->SetGate(*this);
    }
    ui->ChangeUI(tutorial->GetCurrentTutorialData());
    OnPushUi();
}

void TutorialGate::OnFrame() {
    // With its scene, the step is gone.
    if (!ui && !pushing.IsRunning()) isShowing = false;
    if (!isShowing) return;
    const bool hasPath = !tutorial->GetCurrentTutorialData().objectPath.empty();
    if (hasPath && !currentTargetObj && FindTarget()) return ShowStep(*tutorial);
    const auto* const target =
        currentTargetObj ? currentTargetObj->Get<host::Selectable>() : nullptr;
    for (host::Selectable* const control : host::Selectable::AllActive()) {
        if (control != target && control->IsInteractable() && !IsFree(control->GetNode())) {
            SetUsable(*control, false);
        }
    }
    if (!ui) return;
    const auto* const message = HUDController::Instance().findHUD<CommonHUD>();
    ui->SetBehind(message && IsFree(message->GetNode()));
}

bool TutorialGate::IsFree(const host::Node& node) const {
    if (ui && node.IsInside(ui->GetNode())) return true;
    const auto* const message = node.GetAbove<CommonHUD>();
    return message && !(currentTargetObj && currentTargetObj->IsInside(message->GetNode()));
}

void TutorialGate::SetUsable(host::Selectable& control, bool value) {
    control.SetInteractable(value);
    if (std::ranges::count(allFoundSelectableList, &control, &host::Ref<host::Selectable>::Get) ==
        0) {
        allFoundSelectableList.emplace_back(&control);
    }
}

void TutorialGate::ActiveAllUiSelectable(bool active) {
    for (host::Selectable* const found : host::Selectable::AllActive()) {
        if (active || !IsFree(found->GetNode())) SetUsable(*found, active);
    }
}

bool TutorialGate::FindTarget() {
    currentTargetObj = tutorial->FindTargetObj();
    return currentTargetObj != nullptr;
}

void TutorialGate::OnlyActiveTargetSelectableUi() {
    std::erase_if(allFoundSelectableList, [](const auto& found) { return !found; });
    click = {};
    FindTarget();
    ActiveAllUiSelectable(false);
    if (!currentTargetObj) return;
    if (auto* const target = currentTargetObj->Get<host::Selectable>()) {
        target->SetInteractable(true);
    }
    if (auto* const button = currentTargetObj->Get<host::Button>()) {
        click = button->Clicked.Subscribe([this] {
            const Subscription once = std::exchange(click, {});
            tutorial->NextStep();
        });
    }
}

}  // namespace ruvo
