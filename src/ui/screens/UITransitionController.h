#pragma once

#include "host/time/Tween.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

class UIBackgroundController;

/// The ways in which one screen follows another.
enum class UIManagerTransition : int32_t {
    kAniNone = 0,
    kAniSimpleFade = 1,
    kTransitionLToR = 2,
    kTransitionRToL = 3,
    kAnimSequence = 4
};

/// Is told about the course of a transition.
class IUITransitionCallback {
public:
    virtual ~IUITransitionCallback() = default;
    virtual void OnViewTransitionInStart(UIBaseView& inView) = 0;
    virtual void OnViewTransitionOutStart(UIBaseView&) {}
    virtual void OnViewTransitionComplete(UIBaseView* inView, UIBaseView* outView) = 0;
};

/// Moves one screen out and the next one in.
class UITransitionController {
public:
    explicit UITransitionController(IUITransitionCallback& owner) : owner(owner) {}
    ~UITransitionController() { Stop(); }

    /// One fades out, then the other in.
    void TransitionFadeIn(UIBaseView& in, UIBaseView& out);
    /// Both slide to the left, or to the right on the way back.
    void TransitionLToR(UIBaseView& in, UIBaseView& out) { Slide(in, out, 1); }
    void TransitionRToL(UIBaseView& in, UIBaseView& out) { Slide(in, out, -1); }
    /// The title goes up, the screens fade with a change of background between them, and the new
    /// title comes down.
    void TransitionSequence(UIBaseView& in, UIBaseView& out, UIBackgroundController* bgControl);

    bool IsRunning() const { return reached != Step::Completed; }
    UIBaseView* OutView() const { return outView.Get(); }
    /// Whether it can't come to its end any more, because a screen is gone or a hook has failed.
    bool IsBroken() const { return IsRunning() && (!inView || !outView || !tweens.IsRunning()); }
    /// What is left of it happens now.
    void Finish();
    void Stop();

    /// Puts a screen where it rests, whatever moved or faded it before.
    static void PutRight(UIBaseView& view);

private:
    enum class Step { Started, OutHidden, InShown, InSettled, Completed };

    void Begin(UIBaseView& in, UIBaseView& out, UIBackgroundController* bgControl = nullptr);
    /// Fades the screens, between other movements.
    void Fade(std::vector<host::Tween> before, std::vector<host::Tween> after);
    void Slide(UIBaseView& in, UIBaseView& out, float side);
    /// Takes each step that has not been taken yet, in order.
    void Reach(Step step);
    void Take(Step step);
    void Complete();

    IUITransitionCallback& owner;
    host::Ref<UIBaseView> inView, outView;
    host::Ref<UIBackgroundController> background;
    Step reached = Step::Completed;
    host::TweenHandle tweens;
};

}  // namespace ruvo
