#include "ui/touch/TouchInputReceiver.h"

#include <algorithm>

#include "host/device/Input.h"

namespace ruvo {

namespace {

struct PreHandleTouch {
    Event<> event;
};

TouchState ToTouchState(host::Touch::Phase phase) {
    using enum host::Touch::Phase;
    switch (phase) {
        case Began:
            return TouchState::StartTouch;
        case Moved:
            return TouchState::Touching;
        case Stationary:
            return TouchState::Touching | TouchState::Stationary;
        case Ended:
        case Canceled:
            return TouchState::EndTouch;
    }
    return TouchState::NotTouching;
}

constexpr int32_t mouseTouchId = -1;

}  // namespace

Event<>& TouchInputReceiver::OnPreHandleTouch() {
    return Service<PreHandleTouch>().event;
}

void TouchInputReceiver::Register(ITouchHandler& handler) {
    if (!host::Application::IsRunning()) return;
    TouchInputReceiver& receiver = Instance();
    auto& handlers = receiver.touchHandlers;
    if (std::ranges::find(handlers, &handler) == handlers.end()) handlers.emplace_back(&handler);
    receiver.SetEnabled(true);
}

void TouchInputReceiver::Unregister(ITouchHandler& handler) {
    TouchInputReceiver* const receiver = TryGetInstance();
    if (!receiver) return;
    std::erase(receiver->touchHandlers, &handler);
    if (receiver->touchHandlers.empty()) receiver->SetEnabled(false);
}

void TouchInputReceiver::OnFrame() {
    std::erase(touchHandlers, nullptr);
    if (touchHandlers.empty()) return;
    try {
        OnPreHandleTouch()();
    } catch (...) {
        Log::CurrentException("A listener of OnPreHandleTouch failed");
    }
    const auto& input = Service<host::Input>();
    if (!input.IsTouchEnabled()) return HandleMouse();
    for (const host::Touch& touch : input.Touches()) {
        const bool isCanceled = touch.phase == host::Touch::Phase::Canceled;
        DispatchTouch(isCanceled ? offScreenPosition : touch.position, touch.fingerId,
                      ToTouchState(touch.phase));
    }
}

void TouchInputReceiver::HandleMouse() {
    const auto& input = Service<host::Input>();
    const bool isDown = input.IsMouseDown();
    const bool wasDown = std::exchange(wasMouseDown, isDown);
    if (!isDown && !wasDown) return;
    const TouchState whileDown = wasDown ? TouchState::Touching : TouchState::StartTouch;
    DispatchTouch(input.MousePosition(), mouseTouchId, isDown ? whileDown : TouchState::EndTouch);
}

void TouchInputReceiver::DispatchTouch(Vector2 screenPoint, int32_t touchId, TouchState state) {
    // Handlers may be added or removed during the loop.
    for (const auto& handler : std::vector(touchHandlers)) {
        if (!handler) continue;
        try {
            handler->HandleTouch(screenPoint, touchId, state);
        } catch (...) {
            Log::CurrentException("A touch handler failed");
        }
    }
}

}  // namespace ruvo
