#include "ui/popups/HUD.h"

#include "host/Application.h"
#include "host/motion/Animator.h"
#include "host/ui/EventSystem.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

void HUD::OnCreated() {
    UIBaseView::OnCreated();
    auto& canvas = *GetNode().Get<host::Canvas>();
    canvas.SetPlaneDistance(1);
    canvas.SetReferenceSize({704, 1254});
    canvas.SetSortingLayer("HUD");
    canvas.SetSortingOrder(999);
    if (changeBlockColor) GetNode().Get<host::Image>()->SetColor({0, 0, 0, 0.8f});
    // The close button is on the popup's body, whose name varies.
    for (int i = 0; i < GetNode().ChildCount(); ++i) {
        const host::Node* const cross = GetNode().Child(i).Find("BtnCloseHUD");
        auto* const button = cross ? cross->Get<UIButton>() : nullptr;
        if (button) Listen(button->Clicked, [this] { Dismiss(); });
    }
}

void HUD::OnDestroyed() {
    if (receiver) receiver->onHUDDestroyed(*this);
    UIBaseView::OnDestroyed();
}

void HUD::Show() {
    GetNode().SetActive(true);
    host::EventSystem::Current().PushFocusLayer(GetNode());
    if (receiver) receiver->onHUDShow(*this);
}

void HUD::Dismiss() {
    // The receiver is notified only once, even if this is called repeatedly.
    if (auto* const listener = std::exchange(receiver, nullptr)) {
        isClosed = true;
        listener->onHUDDismiss(*this);
    }
    GetNode().SetActive(false);
}

HUD& HUD::push(bool immediate) {
    return HUDController::Instance().pushHUD(*this, immediate);
}

void HUD::SetType(HUDType value) {
    type = value;
    updateHUD();
}

void HUD::ChangeSortingOrder(int32_t order) {
    GetNode().Get<host::Canvas>()->SetSortingOrder(order);
}

void LoadingHUD::OnCreated() {
    HUD::OnCreated();
    // Keeps the screen dimmed between two popups. By this phase, any popup that closes in this
    // frame has done so.
    animatorSubscription =
        host::Application::Current().Subscribe(host::FramePhase::Animators, [this] {
            auto* const animator = GetNode().Get<host::Animator>();
            if (animator && HUDController::Instance().WasPopupJustClosed())
                animator->Play("AfterPopup");
            animatorSubscription = {};
        });
}

void LoadingHUD::ShowImmediately() {
    animatorSubscription = {};
    if (auto* const animator = GetNode().Get<host::Animator>()) animator->Play("Waiting", 1);
}

}  // namespace ruvo
