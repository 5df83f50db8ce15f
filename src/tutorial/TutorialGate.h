#pragma once

#include "host/ui/Canvas.h"
#include "host/ui/Selectable.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

class TutorialUi;

/// Shows the steps of the tutorials and leaves the player only the step's target. A tap on it leads
/// to the next step.
///
/// It locks the screens and the popup that the step is about, with all that comes to them later.
/// Whatever else lies over them stays usable, and the guide waits behind it. When the target is
/// gone for good, the player gets everything back.
class TutorialGate : public host::Component, public host::TouchGuard {
public:
    void OnCreated() override;

    /// From now on. The tutorial that has last shown a step is the one at work.
    void Follow(AbstractTutorialMgr& mgr);

    AbstractTutorialMgr& GetTutorial() const { return *tutorial; }
    /// The object that the player has to use, or none.
    host::Node* GetCurrentTargetObject() const { return currentTargetObj.Get(); }
    void ActiveAllUiSelectable(bool active);

    bool MayPress(const host::Node& node) const override;
    /// What is dragged would carry the target off, or change what the step is about.
    bool MayDrag(const host::Node& node) const override;

    /// A step can be seen from this frame on.
    Event<> OnPushUi;
    /// Nothing is locked any more.
    Event<> OnUnlocked;

private:
    /// In seconds. A target that is on its way is there much sooner.
    static constexpr float patience = 2;

    void TakeTurn();
    void ShowStep(AbstractTutorialMgr& mgr);
    void HideUi();
    /// The tutorial has nothing more to show.
    void Release();
    void PushUi();

    void FindTarget();
    void WaitForTarget();

    bool IsLocking() const { return isShowing && missingFor < patience; }
    void OnlyActiveTargetSelectableUi();
    void LockOthers();
    /// Everything can be used, even what was off before the tutorial came.
    void Unlock();
    void SetUsable(host::Selectable& control, bool value);

    /// Whether it is drawn over the screens, and not as a part of the step's popup.
    bool LiesOverStep(const host::Node& node) const;
    bool IsCovered() const;
    bool IsFree(const host::Node& node) const;

    AbstractTutorialMgr* tutorial = nullptr;
    bool isShowing = false;
    /// The step has still to be put on display.
    bool isNew = false;
    const TutorialData* shownStep = nullptr;
    host::Ref<host::Node> currentTargetObj;
    /// What the last target stands on. The guide's next words are about that, too.
    host::Ref<host::Canvas> stage;
    /// How long the step has been without its target, with nothing in front of it.
    float missingFor = 0;
    host::Ref<TutorialUi> ui;
    /// Leaves the target of the step before.
    Subscription click;
    std::vector<host::Ref<host::Selectable>> allFoundSelectableList;

public:
    static constexpr auto fields = Fields();
};

}  // namespace ruvo
