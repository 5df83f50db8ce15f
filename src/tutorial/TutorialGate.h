#pragma once

#include "host/ui/Canvas.h"
#include "host/ui/Selectable.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

class TutorialUi;

/// Displays tutorial steps and restricts input to the target of the current step. Tapping the
/// target advances to the next step.
///
/// All other controls on the screens and on the target's popup are disabled, including any that
/// appear later. Popups and overlays that open in front of a step remain usable and cover the
/// tutorial until they close. If the target doesn't appear in time, all controls are enabled again.
class TutorialGate : public host::Component, public host::TouchFilter {
public:
    void OnCreated() override;

    /// Subscribes to a tutorial and displays its steps. If several tutorials are observed, the one
    /// that most recently showed a step is active.
    void Observe(AbstractTutorialMgr& manager);

    AbstractTutorialMgr& GetTutorial() const { return *tutorial; }
    /// Returns the target of the current step, or null if the target doesn't currently exist.
    host::Node* GetCurrentTargetObject() const { return currentTargetObj.Get(); }
    void ActiveAllUiSelectable(bool active);

    bool CanPress(const host::Node& node) const override;
    /// Returns true unless the current tutorial step prevents the object from being dragged. Only
    /// steps that require dragging allow it, so that the player can't move the target away.
    bool CanDrag(const host::Node& node) const override;

    /// Raised when a step is displayed.
    Event<> OnPushUi;
    /// Raised when all controls are enabled again.
    Event<> OnControlsUnlocked;

private:
    /// How long to wait for a missing target before enabling all controls, in seconds.
    static constexpr float targetTimeout = 2;

    void Update();
    void ShowStep(AbstractTutorialMgr& manager);
    void HideUi();
    /// Hides the tutorial and enables all controls.
    void HideAndUnlockControls();
    void DisplayStep();

    void UpdateTarget();
    void UpdateTargetTimeout();

    bool IsInputLocked() const { return isShowing && secondsWithoutTarget < targetTimeout; }
    void OnlyActiveTargetSelectableUi();
    void LockOtherControls();
    /// Enables all controls, even those that were already disabled before the tutorial.
    void UnlockControls();
    void SetControlEnabled(host::Selectable& control, bool value);

    /// Returns true if the object is drawn in front of the screens and isn't part of the target's
    /// popup.
    bool IsInFrontOfStep(const host::Node& node) const;
    bool IsStepCovered() const;
    bool IsExemptFromLock(const host::Node& node) const;

    AbstractTutorialMgr* tutorial = nullptr;
    bool isShowing = false;
    /// Whether the current step has yet to be displayed.
    bool isStepPending = false;
    const TutorialData* shownStep = nullptr;
    host::Ref<host::Node> currentTargetObj;
    /// The canvas that contains the most recent target. Also used for steps without a target.
    host::Ref<host::Canvas> targetCanvas;
    /// How long the target has been missing, in seconds. Paused while a popup covers the step.
    float secondsWithoutTarget = 0;
    host::Ref<TutorialUi> ui;
    /// The subscription to clicks on the current target.
    Subscription clickSubscription;
    std::vector<host::Ref<host::Selectable>> allFoundSelectableList;

public:
    static constexpr auto fields = Fields();
};

}  // namespace ruvo
