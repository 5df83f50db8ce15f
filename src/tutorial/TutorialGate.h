#pragma once

#include "host/ui/Selectable.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

/// Leaves the player only the target of a tutorial's step. A tap on it leads to the next step.
class TutorialGate : public host::Component {
public:
    /// From now on; at most one tutorial.
    void Follow(AbstractTutorialMgr& mgr);

    /// The object that the player has to use, or none.
    host::Node* GetCurrentTargetObject() const { return currentTargetObj.Get(); }
    void ActiveAllUiSelectable(bool active);

    /// At the end of the frame in which a step was shown, when its target has found its place.
    Event<> OnPushUi;

private:
    void OnlyActiveTargetSelectableUi();
    /// Everything that the tutorial has switched off can be used again.
    void Release();

    AbstractTutorialMgr* tutorial = nullptr;
    host::Ref<host::Node> currentTargetObj;
    /// Leaves the target of the step before.
    Subscription click;
    std::vector<host::Ref<host::Selectable>> allFoundSelectableList;

public:
    static constexpr auto fields = Fields();
};

}  // namespace ruvo
