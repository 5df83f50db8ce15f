#pragma once

#include "host/ui/Selectable.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

class TutorialUi;

/// Shows the steps of the tutorials and leaves the player only the step's target. A tap on it leads
/// to the next step. What comes to the screen later is locked, too; only messages can always be
/// answered.
class TutorialGate : public host::Component {
public:
    void OnFrame() override;

    /// From now on. The tutorial that has last shown a step is the one at work.
    void Follow(AbstractTutorialMgr& mgr);

    AbstractTutorialMgr& GetTutorial() const { return *tutorial; }
    /// The object that the player has to use, or none.
    host::Node* GetCurrentTargetObject() const { return currentTargetObj.Get(); }
    void ActiveAllUiSelectable(bool active);

    /// At the end of the frame in which a step was shown, when its target has found its place.
    Event<> OnPushUi;

private:
    void ShowStep(AbstractTutorialMgr& mgr);
    void HideUi();
    /// Everything that the tutorial has switched off can be used again.
    void Release();

    void OnlyActiveTargetSelectableUi();
    bool FindTarget();
    host::Routine PushUi();
    /// Whether it belongs to the guide or to a message that has nothing to do with the step.
    bool IsFree(const host::Node& node) const;
    void SetUsable(host::Selectable& control, bool value);

    AbstractTutorialMgr* tutorial = nullptr;
    bool isShowing = false;
    host::Ref<host::Node> currentTargetObj;
    host::Ref<TutorialUi> ui;
    host::RoutineHandle pushing;
    /// Leaves the target of the step before.
    Subscription click;
    std::vector<host::Ref<host::Selectable>> allFoundSelectableList;

public:
    static constexpr auto fields = Fields();
};

}  // namespace ruvo
