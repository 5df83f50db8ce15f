#pragma once

#include "host/time/Tween.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

class UIBackgroundController;

/// The animation between two screens.
enum class UIManagerTransition : int32_t {
    kAniNone = 0,
    kAniSimpleFade = 1,
    kTransitionLToR = 2,
    kTransitionRToL = 3,
    kAnimSequence = 4
};

/// A listener for transition events.
class IUITransitionCallback {
public:
    virtual ~IUITransitionCallback() = default;
    virtual void OnViewTransitionInStart(UIBaseView& inView) = 0;
    virtual void OnViewTransitionOutStart(UIBaseView&) {}
    virtual void OnViewTransitionComplete(UIBaseView* inView, UIBaseView* outView) = 0;
};

/// Animates the transition from one screen to the next.
class UITransitionController {
public:
    explicit UITransitionController(IUITransitionCallback& owner) : owner(owner) {}
    ~UITransitionController() { Stop(); }

    /// Fades one screen out, then the other in.
    void TransitionFadeIn(UIBaseView& in, UIBaseView& out);
    /// Slides both screens to the left. `TransitionRToL` slides them to the right, for going back.
    void TransitionLToR(UIBaseView& in, UIBaseView& out) { Slide(in, out, 1); }
    void TransitionRToL(UIBaseView& in, UIBaseView& out) { Slide(in, out, -1); }
    /// Slides out the old title, fades out the old screen, fades in the new one, and slides in its
    /// title. The background changes between the fades.
    void TransitionSequence(UIBaseView& in, UIBaseView& out, UIBackgroundController* bgControl);

    bool IsRunning() const { return lastStep != Step::Completed; }
    UIBaseView* OutView() const { return outView.Get(); }
    /// True if a destroyed screen or a failed hook keeps the transition from finishing.
    bool IsBroken() const { return IsRunning() && (!inView || !outView || !tweens.IsRunning()); }
    /// Completes the remaining steps immediately.
    void Finish();
    void Stop();

    /// Resets a screen's position, opacity and title after any animation.
    static void ResetView(UIBaseView& view);

private:
    enum class Step { Started, OutHidden, InShown, InSettled, Completed };

    void Begin(UIBaseView& in, UIBaseView& out, UIBackgroundController* bgControl = nullptr);
    /// Plays `before`, fades from one screen to the other, then plays `after`.
    void Fade(std::vector<host::Tween> before, std::vector<host::Tween> after);
    void Slide(UIBaseView& in, UIBaseView& out, float side);
    /// Runs all steps up to `step` that haven't run yet, in order.
    void RunStepsUpTo(Step step);
    void RunStep(Step step);
    void Complete();

    IUITransitionCallback& owner;
    host::Ref<UIBaseView> inView, outView;
    host::Ref<UIBackgroundController> background;
    Step lastStep = Step::Completed;
    host::TweenHandle tweens;
};

}  // namespace ruvo
