#include "ui/screens/UITransitionController.h"

#include <algorithm>
#include <iterator>

#include "host/ui/Tweens.h"
#include "ui/screens/UIBackgroundController.h"

namespace ruvo {

using host::Ease;
using host::FadeTo;
using host::MoveX;
using host::MoveY;

void UITransitionController::ResetView(UIBaseView& view) {
    view.SetOpacity(1);
    view.GetAlphaComponent().SetInteractable(true);
    view.Trans2D().SetAnchoredPosition({0, view.Trans2D().AnchoredPosition().y});
    if (auto* title = view.TranTitle()) {
        title->SetAnchoredPosition({title->AnchoredPosition().x, 0});
    }
}

void UITransitionController::Begin(UIBaseView& in, UIBaseView& out,
                                   UIBackgroundController* bgControl) {
    Stop();
    inView = &in;
    outView = &out;
    background = bgControl;
    lastStep = Step::Started;
    ResetView(in);
    owner.OnViewTransitionOutStart(out);
}

void UITransitionController::TransitionFadeIn(UIBaseView& in, UIBaseView& out) {
    Begin(in, out);
    Fade({}, {});
}

void UITransitionController::TransitionSequence(UIBaseView& in, UIBaseView& out,
                                                UIBackgroundController* bgControl) {
    Begin(in, out, bgControl);
    std::vector<host::Tween> before, after;
    if (auto* title = out.TranTitle()) before = {MoveY(*title, title->Height(), 0.3f)};
    if (auto* title = in.TranTitle()) {
        title->SetAnchoredPosition({title->AnchoredPosition().x, title->Height()});
        after = {MoveY(*title, 0, 0.3f).Then([this] { RunStepsUpTo(Step::Completed); })};
    }
    Fade(std::move(before), std::move(after));
}

void UITransitionController::Fade(std::vector<host::Tween> before, std::vector<host::Tween> after) {
    inView->SetOpacity(0);
    inView->GetAlphaComponent().SetInteractable(false);
    const Step end = after.empty() ? Step::Completed : Step::InSettled;
    std::vector<host::Tween> steps = std::move(before);
    steps.push_back(FadeTo(outView->GetAlphaComponent(), 0, 0.2f).Then([this] {
        RunStepsUpTo(Step::OutHidden);
    }));
    steps.push_back(FadeTo(inView->GetAlphaComponent(), 1, 0.2f)
                        .Ease(Ease::OutBack)
                        .OnStart([this] { RunStepsUpTo(Step::InShown); })
                        .Then([this, end] { RunStepsUpTo(end); }));
    std::ranges::move(after, std::back_inserter(steps));
    tweens = Play(std::move(steps));
}

void UITransitionController::Slide(UIBaseView& in, UIBaseView& out, float side) {
    Begin(in, out);
    auto &coming = in.Trans2D(), &going = out.Trans2D();
    const float start = side > 0 ? coming.Width() : -going.Width();
    coming.SetAnchoredPosition({start, coming.AnchoredPosition().y});
    tweens = Play(
        MoveX(going, -side * going.Width(), 0.15f).Then([this] { RunStepsUpTo(Step::OutHidden); }),
        MoveX(coming, 0, 0.6f)
            .Ease(Ease::OutBack)
            .OnStart([this] { RunStepsUpTo(Step::InShown); })
            .Then([this] { RunStepsUpTo(Step::Completed); }));
}

void UITransitionController::RunStepsUpTo(Step step) {
    while (lastStep < step) {
        lastStep = static_cast<Step>(static_cast<int>(lastStep) + 1);
        // Returns immediately, because `Complete` may already start the next transition.
        if (lastStep == Step::Completed) return Complete();
        RunStep(lastStep);
    }
}

void UITransitionController::RunStep(Step step) {
    if (step == Step::OutHidden) {
        if (outView) outView->OnViewDidHide();
        if (outView) outView->Hide();
        if (background && inView) background->ChangeBackground(*inView);
    } else if (step == Step::InShown && inView) {
        inView->Show();
        owner.OnViewTransitionInStart(*inView);
    } else if (step == Step::InSettled && inView) {
        inView->OnViewDidShow();
    }
}

void UITransitionController::Complete() {
    const auto in = inView;
    owner.OnViewTransitionComplete(in.Get(), outView.Get());
    if (in && !IsRunning()) in->GetAlphaComponent().SetInteractable(true);
}

void UITransitionController::Finish() {
    tweens.Stop();
    if (inView) ResetView(*inView);
    RunStepsUpTo(Step::Completed);
}

void UITransitionController::Stop() {
    tweens.Stop();
    lastStep = Step::Completed;
}

}  // namespace ruvo
