#include "tutorial/TutorialGate.h"

#include <algorithm>

#include "base/Services.h"
#include "host/objects/Scenes.h"

namespace ruvo {

void TutorialGate::Follow(AbstractTutorialMgr& mgr) {
    tutorial = &mgr;
    Listen(mgr.OnRelease, [this] { Release(); });
    Listen(mgr.OnShowStep, [this] {
        OnlyActiveTargetSelectableUi();
        Start([](TutorialGate& gate) -> host::Routine {
            co_await host::EndOfFrame();
            gate.OnPushUi();
        }(*this));
    });
}

void TutorialGate::ActiveAllUiSelectable(bool active) {
    for (host::Selectable* const found : host::Selectable::AllActive()) {
        found->SetInteractable(active);
        if (std::ranges::count(allFoundSelectableList, found, &host::Ref<host::Selectable>::Get) ==
            0) {
            allFoundSelectableList.emplace_back(found);
        }
    }
}

void TutorialGate::OnlyActiveTargetSelectableUi() {
    std::erase_if(allFoundSelectableList, [](const auto& found) { return !found; });
    ActiveAllUiSelectable(false);
    click = {};
    const std::string& path = tutorial->GetCurrentTutorialData().objectPath;
    currentTargetObj = path.empty() ? nullptr : Service<host::Scenes>().FindPath(path);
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

void TutorialGate::Release() {
    click = {};
    currentTargetObj = nullptr;
    ActiveAllUiSelectable(true);
    for (const auto& found : std::exchange(allFoundSelectableList, {})) {
        if (found) found->SetInteractable(true);
    }
}

}  // namespace ruvo
