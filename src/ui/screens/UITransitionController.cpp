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

void UITransitionController::Begin(UIBaseView& incoming, UIBaseView& outgoing,
                                   UIBackgroundController* backgroundController) {
    Stop();
    inView = &incoming;
    outView = &outgoing;
    background = backgroundController;
    lastStep = Step::Started;
    ResetView(incoming);
    owner.OnViewTransitionOutStart(outgoing);
}

void UITransitionController::TransitionFadeIn(UIBaseView& incoming, UIBaseView& outgoing) {
    Begin(incoming, outgoing);
    Fade({}, {});
}

void UITransitionController::TransitionSequence(UIBaseView& incoming, UIBaseView& outgoing,
                                                UIBackgroundController* backgroundController) {
    Begin(incoming, outgoing, backgroundController);
    std::vector<host::Tween> before, after;
    if (auto* title = outgoing.TranTitle()) before = {MoveY(*title, title->Height(), 0.3f)};
    if (auto* title = incoming.TranTitle()) {
        title->SetAnchoredPosition({title->AnchoredPosition().x, title->Height()});
        after = {MoveY(*title, 0, 0.3f).Then([this] { RunStepsUpTo(Step::Completed); })};
    }
    Fade(std::move(before), std::move(after));
}

void UITransitionController::Fade(std::vector<host::Tween> before, std::vector<host::Tween> after) {
    inView->SetOpacity(0);
    inView->GetAlphaComponent().SetInteractable(false);
    const Step end = after.empty() ? Step::Completed : Step::IncomingSettled;
    std::vector<host::Tween> steps = std::move(before);
    steps.push_back(FadeTo(outView->GetAlphaComponent(), 0, 0.2f).Then([this] {
        RunStepsUpTo(Step::OutgoingHidden);
    }));
    steps.push_back(FadeTo(inView->GetAlphaComponent(), 1, 0.2f)
                        .Ease(Ease::OutBack)
                        .OnStart([this] { RunStepsUpTo(Step::IncomingShown); })
                        .Then([this, end] { RunStepsUpTo(end); }));
    std::ranges::move(after, std::back_inserter(steps));
    tweenHandle = Play(std::move(steps));
}

void UITransitionController::Slide(UIBaseView& incoming, UIBaseView& outgoing, float side) {
    Begin(incoming, outgoing);
    auto &incomingRect = incoming.Trans2D(), &outgoingRect = outgoing.Trans2D();
    const float start = side > 0 ? incomingRect.Width() : -outgoingRect.Width();
    incomingRect.SetAnchoredPosition({start, incomingRect.AnchoredPosition().y});
    tweenHandle = Play(MoveX(outgoingRect, -side * outgoingRect.Width(), 0.15f).Then([this] {
        RunStepsUpTo(Step::OutgoingHidden);
    }),
                       MoveX(incomingRect, 0, 0.6f)
                           .Ease(Ease::OutBack)
                           .OnStart([this] { RunStepsUpTo(Step::IncomingShown); })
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
    if (step == Step::OutgoingHidden) {
        if (outView) outView->OnViewDidHide();
        if (outView) outView->Hide();
        if (background && inView) background->ChangeBackground(*inView);
    } else if (step == Step::IncomingShown && inView) {
        inView->Show();
        owner.OnViewTransitionInStart(*inView);
    } else if (step == Step::IncomingSettled && inView) {
        inView->OnViewDidShow();
    }
}

void UITransitionController::Complete() {
    const auto incoming = inView;
    owner.OnViewTransitionComplete(incoming.Get(), outView.Get());
    if (incoming && !IsRunning()) incoming->GetAlphaComponent().SetInteractable(true);
}

void UITransitionController::Finish() {
    tweenHandle.Stop();
    if (inView) ResetView(*inView);
    RunStepsUpTo(Step::Completed);
}

void UITransitionController::Stop() {
    tweenHandle.Stop();
    lastStep = Step::Completed;
}

}  // namespace ruvo
