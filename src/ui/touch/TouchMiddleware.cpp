#include "ui/touch/TouchMiddleware.h"

#include "ui/touch/TouchInputReceiver.h"

namespace ruvo {

TouchMiddleware::TouchMiddleware(ITouchHandler* target) : target(target) {
    if (auto* const behind = dynamic_cast<TouchMiddleware*>(target)) behind->Chain(this);
}

void TouchMiddleware::Chain(TouchMiddleware* newParent) {
    if (parent == newParent) return;
    if (parent) {
        parent->target = nullptr;
    } else {
        Unregister();
    }
    parent = newParent;
    if (newParent) newParent->target = this;
}

void TouchMiddleware::Register() {
    TouchMiddleware& root = Root();
    if (root.registered || !root.target) return;
    TouchInputReceiver::Register(root);
    root.registered = true;
}

void TouchMiddleware::Unregister() {
    TouchMiddleware& root = Root();
    if (std::exchange(root.registered, false)) TouchInputReceiver::Unregister(root);
}

void TouchMiddleware::HandleTouch(Vector2 screenPoint, int32_t touchId, TouchState state) {
    if (target) {
        ProcessTouch(screenPoint, touchId, state);
    } else {
        Unregister();
    }
}

void TouchMiddleware::ProcessTouch(Vector2 screenPoint, int32_t touchId, TouchState state) {
    target->HandleTouch(screenPoint, touchId, state);
}

TouchState TouchFixMiddleware::FixTouchState(int32_t touchId, TouchState state) {
    const bool wasDown = activeTouchIds.contains(touchId);
    if (IsDown(state)) {
        activeTouchIds.insert(touchId);
        return WithNormalState(state, wasDown ? TouchState::Touching : TouchState::StartTouch);
    }
    activeTouchIds.erase(touchId);
    return WithNormalState(state, wasDown ? TouchState::EndTouch : TouchState::NotTouching);
}

void TouchFixMiddleware::ProcessTouch(Vector2 screenPoint, int32_t touchId, TouchState state) {
    const TouchState fixedState = FixTouchState(touchId, state);
    if (blockNotTouching && NormalState(fixedState) == TouchState::NotTouching) return;
    TouchMiddleware::ProcessTouch(screenPoint, touchId, fixedState);
}

SingleTouchMiddleware::SingleTouchMiddleware(ITouchHandler* target)
    : TouchFixMiddleware(target),
      preTouchSubscription(
          TouchInputReceiver::OnPreHandleTouch().Subscribe([this] { ResetTouch(); })) {}

void SingleTouchMiddleware::ProcessTouch(Vector2 screenPoint, int32_t touchId, TouchState state) {
    if (handledTouches >= maxTouches) return;
    ++handledTouches;
    TouchFixMiddleware::ProcessTouch(screenPoint, touchId, state);
}

host::EventSystem& EventSystemMiddleware::EventSystem() const {
    return eventSystem ? *eventSystem : host::EventSystem::Current();
}

void EventSystemMiddleware::ProcessTouch(Vector2 screenPoint, int32_t touchId, TouchState state) {
    if (NormalState(state) == TouchState::StartTouch) modifiedTouches.erase(touchId);
    if (blockingCheck && EventSystem().IsPointerOverUi(touchId)) {
        modifiedTouches.insert(touchId);
        screenPoint = TouchInputReceiver::offScreenPosition;
        state = WithNormalState(state, TouchState::NotTouching);
    }
    if (WasTouchOverUi(touchId)) state = state | TouchState::Modified;
    TouchFixMiddleware::ProcessTouch(screenPoint, touchId, state);
}

}  // namespace ruvo
