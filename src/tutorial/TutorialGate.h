#pragma once

#include "host/ui/Canvas.h"
#include "host/ui/Selectable.h"
#include "tutorial/model/AbstractTutorialMgr.h"

namespace ruvo {

class TutorialUi;

/// A component that shows tutorial steps and restricts input to the target of the current step.
/// Tapping the target advances to the next step.
///
/// All other controls on the screens and on the target's popup are disabled, including any that
/// appear later. Anything that opens above them stays usable, and hides the tutorial until it
/// closes. If the target doesn't appear in time, all controls are enabled again.
class TutorialGate : public host::Component, public host::TouchGuard {
public:
    void OnCreated() override;

    /// Shows the steps of a tutorial. If several tutorials are observed, the last one to show a
    /// step is active.
    void Observe(AbstractTutorialMgr& mgr);

    AbstractTutorialMgr& GetTutorial() const { return *tutorial; }
    /// Returns the target of the current step, or null.
    host::Node* GetCurrentTargetObject() const { return currentTargetObj.Get(); }
    void ActiveAllUiSelectable(bool active);

    bool CanPress(const host::Node& node) const override;
    /// During a step, allows dragging only if the step requires it. Otherwise, the player could
    /// move the target away.
    bool CanDrag(const host::Node& node) const override;

    /// Raised when a step becomes visible.
    Event<> OnPushUi;
    /// Raised after all controls have been enabled again.
    Event<> OnUnlocked;

private:
    /// The timeout for a missing target, in seconds. Loading takes much less.
    static constexpr float targetTimeout = 2;

    void Update();
    void ShowStep(AbstractTutorialMgr& mgr);
    void HideUi();
    /// Removes the tutorial's UI and enables all controls.
    void Release();
    void PushUi();

    void FindTarget();
    void UpdateTargetTimeout();

    bool IsLocking() const { return isShowing && targetMissingTime < targetTimeout; }
    void OnlyActiveTargetSelectableUi();
    void LockOtherControls();
    /// Enables all controls, even those that were disabled before the tutorial.
    void Unlock();
    void SetControlEnabled(host::Selectable& control, bool value);

    /// Returns whether the object is drawn above the screens and isn't part of the step's popup.
    bool IsAboveStep(const host::Node& node) const;
    bool IsCovered() const;
    bool IsExemptFromLock(const host::Node& node) const;

    AbstractTutorialMgr* tutorial = nullptr;
    bool isShowing = false;
    /// True if the current step hasn't been displayed yet.
    bool isStepPending = false;
    const TutorialData* shownStep = nullptr;
    host::Ref<host::Node> currentTargetObj;
    /// The canvas of the last target. Also used for steps without a target.
    host::Ref<host::Canvas> targetCanvas;
    /// How long the target has been missing, in seconds. Excludes time during which the step is
    /// covered.
    float targetMissingTime = 0;
    host::Ref<TutorialUi> ui;
    /// The subscription to clicks on the current target.
    Subscription clickSubscription;
    std::vector<host::Ref<host::Selectable>> allFoundSelectableList;

public:
    static constexpr auto fields = Fields();
};

}  // namespace ruvo
