#include "ui/screens/UIHolder.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Services.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "host/objects/Scenes.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

void UIHolder::OnCreated() {
    GetNode().layer = "UI";
    if (overrideRenderMode) {
        const host::Node* cameraNode = Service<host::Scenes>().FindNodeByTag("UICamera");
        GetNode().Get<host::Canvas>()->SetCamera(cameraNode ? cameraNode->Get<host::Camera>()
                                                            : nullptr);
    }
    SetDesignResoluation({704, 1254});
    bgController = &GetNode().GetOrAdd<UIBackgroundController>();
}

void UIHolder::OnStarted() {
    UpdateCanvas();
}

void UIHolder::OnDestroyed() {
    pools.Clear();
}

void UIHolder::SetDesignResoluation(Vector2 size) {
    GetNode().Get<host::Canvas>()->SetReferenceSize(size);
}

void UIHolder::UpdateCanvas() {
    GetNode().transform.SetScale(Vector3(1));
    auto& rect = *host::RectTransform::Of(&GetNode());
    rect.SetAnchors({0, 0}, {1, 1});
    rect.SetOffsets({0, 0}, {0, 0});
    rect.SetSizeDelta({1, 1});
}

UIBaseView* UIHolder::ViewFromPool(std::string_view path) {
    const std::string name(path.substr(path.rfind('/') + 1));
    if (const auto* cached = pools.Find(name); cached && *cached) return cached->Get();
    const auto* asset = GetAssetsUtils::GetAsset<UIBaseView>("UILayer/" + std::string(path));
    if (!asset) return nullptr;
    UIBaseView& view = Clone(*asset, &GetNode());
    view.GetNode().SetName(name);
    return &view;
}

bool UIHolder::Push(std::string_view path, const Dictionary& objects,
                    UIManagerTransition tweening) {
    if (isAnimating) return false;
    UIBaseView* const view = ViewFromPool(path);
    if (!view) return false;
    isAnimating = true;
    OnViewTransitionWillStart(*this, nullptr);
    if (view == Current()) {
        view->SetData(objects);
        ShowImmediately(*view, nullptr);
    } else {
        ChangeView(*view, objects, tweening);
    }
    return true;
}

void UIHolder::PushWhenIdle(std::string_view path, Dictionary objects,
                            UIManagerTransition tweening) {
    pendingPushes.push_back({std::string(path), std::move(objects), tweening});
}

void UIHolder::PushStack(const std::vector<std::pair<std::string, Dictionary>>& datas) {
    for (const auto& [path, objects] : datas) Push(path, objects, UIManagerTransition::kAniNone);
}

void UIHolder::ChangeView(UIBaseView& view, const Dictionary& objects,
                          UIManagerTransition tweening) {
    isAnimating = true;
    UIBaseView* const outView = Current();
    Push(view, objects);
    Show(tweening, view, outView, false);
}

void UIHolder::Push(UIBaseView& view) {
    const std::string& name = view.GetNode().Name();
    view.GetNode().SetParent(&GetNode());
    view.SetHolder(this);
    if (const auto it = std::ranges::find(viewsStacks, name); it != viewsStacks.end()) {
        viewsStacks.erase(it, viewsStacks.end());
    }
    viewsStacks.push_back(name);
    pools.Set(name, &view);
}

void UIHolder::Push(UIBaseView& view, const Dictionary& objects) {
    Push(view);
    view.SetData(objects);
}

UIBaseView* UIHolder::Current() const {
    const auto* view = viewsStacks.empty() ? nullptr : pools.Find(viewsStacks.back());
    return view ? view->Get() : nullptr;
}

UIBaseView* UIHolder::Pop() {
    UIBaseView* const last = Current();
    if (!viewsStacks.empty()) viewsStacks.pop_back();
    while (Count() >= 2 && Current() && Current()->HistoryType() == UIHistoryType::Ignore) {
        viewsStacks.pop_back();
    }
    return last;
}

void UIHolder::Back() {
    if (isAnimating) return;
    if (isLast()) {
        if (parentHolder) return parentHolder->Back();
        return Log::Info("There is the last view");
    }
    isAnimating = true;
    UIBaseView* const outView = Pop();
    Show(UIManagerTransition::kAnimSequence, *Current(), outView, true);
}

void UIHolder::ClearHistory() {
    while (Count() > 1) Pop();
}

void UIHolder::PopAll() {
    // The outgoing screen may already be off the stack. It stays cached, so it is only hidden.
    if (UIBaseView* const left =
            transitionController.IsRunning() ? transitionController.OutgoingView() : nullptr) {
        left->Hide();
    }
    transitionController.Stop();
    isAnimating = false;
    pendingPushes.clear();
    for (const std::string& name : std::exchange(viewsStacks, {})) {
        if (const auto* view = pools.Find(name); view && *view) (*view)->GetNode().Destroy();
        pools.Remove(name);
    }
}

void UIHolder::Show(UIManagerTransition tweening, UIBaseView& inView, UIBaseView* outView,
                    bool isGoingBack) {
    if (!outView || tweening == UIManagerTransition::kAniNone) {
        ShowImmediately(inView, outView);
    } else if (tweening == UIManagerTransition::kAniSimpleFade) {
        transitionController.TransitionFadeIn(inView, *outView);
    } else if (tweening == UIManagerTransition::kAnimSequence) {
        transitionController.TransitionSequence(inView, *outView, bgController.Get());
    } else if (isGoingBack) {
        transitionController.TransitionRToL(inView, *outView);
    } else {
        transitionController.TransitionLToR(inView, *outView);
    }
}

void UIHolder::ShowImmediately(UIBaseView& inView, UIBaseView* outView) {
    UITransitionController::ResetView(inView);
    if (outView) {
        OnViewTransitionOutStart(*outView);
        OnViewTransitionInStart(inView);
    } else {
        bgController->ChangeBackground(inView);
    }
    inView.Show();
    inView.OnViewDidShow();
    if (outView) {
        outView->OnViewDidHide();
        outView->Hide();
        bgController->ChangeBackground(inView);
    }
    OnViewTransitionComplete(&inView, outView);
}

void UIHolder::OnViewTransitionInStart(UIBaseView& inView) {
    OnViewTransitionInStartCallback(*this, &inView);
}

void UIHolder::OnViewTransitionOutStart(UIBaseView& outView) {
    OnViewTransitionOutStartCallback(*this, &outView);
}

void UIHolder::OnViewTransitionComplete(UIBaseView* inView, UIBaseView*) {
    isAnimating = false;
    if (!inView) return;
    const std::string name = inView->GetNode().Name();
    OnViewTransitionCompleteCallback(*this, inView);
    NotificationHelper::Instance().notice(NotificationDef::kEventOnUIChanged, name);
}

void UIHolder::OnViewDestroyed(const UIBaseView& view) {
    const std::string& name = view.GetNode().Name();
    const auto* cached = pools.Find(name);
    if (!cached || *cached != &view) return;
    wasCurrentViewDestroyed |= Current() == &view;
    pools.Remove(name);
    std::erase(viewsStacks, name);
}

void UIHolder::OnFrame() {
    RestoreValidState();
    if (isAnimating || pendingPushes.empty()) return;
    const PendingPush next = std::move(pendingPushes.front());
    pendingPushes.pop_front();
    Push(next.path, next.objects, next.tweening);
}

void UIHolder::RestoreValidState() {
    if (std::exchange(wasCurrentViewDestroyed, false)) {
        UIBaseView* left =
            transitionController.IsRunning() ? transitionController.OutgoingView() : nullptr;
        transitionController.Stop();
        UIBaseView* const current = Current();
        isAnimating = current != nullptr;
        if (left == current || (left && !left->GetNode().IsActive())) left = nullptr;
        if (current) {
            ShowImmediately(*current, left);
        } else if (left) {
            left->Hide();
        }
    } else if (transitionController.IsBroken()) {
        transitionController.Finish();
    } else if (!transitionController.IsRunning()) {
        // A hook may have thrown during a transition without animation.
        isAnimating = false;
    }
}

std::string UIHolder::PrintViewStacks() const {
    std::string text;
    for (auto name = viewsStacks.rbegin(); name != viewsStacks.rend(); ++name) {
        text += "[ " + *name + "] / ";
    }
    return text;
}

void UIHolder::SetParentHolder(UIHolder* holder) {
    if (holder != this) parentHolder = holder;
}

}  // namespace ruvo
