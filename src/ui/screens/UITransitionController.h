#pragma once

#include "host/time/Tween.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

class UIBackgroundController;

/// The animation type of a screen transition. Both `kTransition` types slide to the left.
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

    /// Fades out the outgoing screen, then fades in the incoming one.
    void TransitionFadeIn(UIBaseView& incoming, UIBaseView& outgoing);
    /// Slides both screens to the left, despite the name.
    void TransitionLToR(UIBaseView& incoming, UIBaseView& outgoing) {
        Slide(incoming, outgoing, 1);
    }
    /// Slides both screens to the right, despite the name.
    void TransitionRToL(UIBaseView& incoming, UIBaseView& outgoing) {
        Slide(incoming, outgoing, -1);
    }
    /// Fades out the outgoing screen, changes the background, then fades in the incoming screen.
    /// The screens' titles slide out and in.
    void TransitionSequence(UIBaseView& incoming, UIBaseView& outgoing,
                            UIBackgroundController* backgroundController);

    bool IsRunning() const { return lastStep != Step::Completed; }
    UIBaseView* OutgoingView() const { return outView.Get(); }
    /// Returns true if the transition can't finish because a screen was destroyed or a hook threw
    /// an exception.
    bool IsBroken() const {
        return IsRunning() && (!inView || !outView || !tweenHandle.IsRunning());
    }
    /// Completes the remaining steps immediately.
    void Finish();
    void Stop();

    /// Resets a screen's position and opacity, and its title's position. Enables its controls.
    static void ResetView(UIBaseView& view);

private:
    enum class Step { Started, OutgoingHidden, IncomingShown, IncomingSettled, Completed };

    void Begin(UIBaseView& incoming, UIBaseView& outgoing,
               UIBackgroundController* backgroundController = nullptr);
    /// Plays `before`, fades out the outgoing screen, fades in the incoming one, then plays
    /// `after`.
    void Fade(std::vector<host::Tween> before, std::vector<host::Tween> after);
    void Slide(UIBaseView& incoming, UIBaseView& outgoing, float side);
    /// Runs all pending steps up to and including `step`, in order.
    void RunStepsUpTo(Step step);
    void RunStep(Step step);
    void Complete();

    IUITransitionCallback& owner;
    host::Ref<UIBaseView> inView, outView;
    host::Ref<UIBackgroundController> background;
    Step lastStep = Step::Completed;
    host::TweenHandle tweenHandle;
};

}  // namespace ruvo
