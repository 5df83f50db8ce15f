#include "host/device/Input.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <set>

#include "host/Application.h"

namespace ruvo::host {

namespace {

bool HasEnded(const Touch& touch) {
    return touch.phase == Touch::Phase::Ended || touch.phase == Touch::Phase::Canceled;
}

}  // namespace

bool KeyboardEvent::IsPress(Key expectedKey) const {
    return text.empty() && !isComposing && command == 0 && !isRepeat && key == expectedKey;
}

Input::Input()
    : frameSubscription(
          Application::Current().Subscribe(FramePhase::Input, [this] { BeginFrame(); })) {}

int32_t Input::MouseFingerId() const {
    const auto finger = std::ranges::find(fingers, mouseSource, &Finger::source);
    return finger == fingers.end() ? -1 : finger->touch.fingerId;
}

bool Input::WasKeyPressed(Key key) const {
    return std::ranges::any_of(keyEvents,
                               [&](const KeyboardEvent& event) { return event.IsPress(key); });
}

void Input::Press(Vector2 position, int64_t source) {
    // Limits the number of pending presses. Otherwise, a slow machine would keep handling them long
    // after the player has stopped.
    constexpr int maxPendingPresses = 3;
    const auto isPress = [&](const PointerEvent& other) {
        return other.source == source && other.phase == Touch::Phase::Began;
    };
    if (std::ranges::count_if(pendingPointerEvents, isPress) >= maxPendingPresses) return;
    pendingPointerEvents.push_back({source, position, Touch::Phase::Began});
}

void Input::Move(Vector2 position, int64_t source) {
    pendingPointerEvents.push_back({source, position, Touch::Phase::Moved});
}

void Input::Release(Vector2 position, int64_t source) {
    pendingPointerEvents.push_back({source, position, Touch::Phase::Ended});
}

void Input::Cancel(int64_t source) {
    pendingPointerEvents.push_back({source, {}, Touch::Phase::Canceled});
}

void Input::CancelAllTouches() {
    std::set<int64_t> sources;
    for (const Finger& finger : fingers) sources.insert(finger.source);
    for (const PointerEvent& event : pendingPointerEvents) sources.insert(event.source);
    for (const int64_t source : sources) Cancel(source);
}

void Input::BeginFrame() {
    keyEvents = std::exchange(pendingKeyEvents, {});
    scrollDelta = std::exchange(pendingScrollDelta, Vector2(0));
    wasMousePressed = wasMouseReleased = false;
    std::erase_if(fingers, [](const Finger& finger) { return HasEnded(finger.touch); });
    for (Finger& finger : fingers) finger.touch.phase = Touch::Phase::Stationary;

    std::vector<PointerEvent> left;
    for (const PointerEvent& event : std::exchange(pendingPointerEvents, {})) {
        // Keeps the events of each source in order: if one is deferred, so are all later ones.
        const bool isBlocked = std::ranges::any_of(
            left, [&](const PointerEvent& other) { return other.source == event.source; });
        if (isBlocked || !Apply(event)) left.push_back(event);
    }
    pendingPointerEvents.insert(pendingPointerEvents.begin(), left.begin(), left.end());

    touches.clear();
    for (const Finger& finger : fingers) touches.push_back(finger.touch);
    std::ranges::sort(touches, {}, &Touch::fingerId);
}

bool Input::Apply(const PointerEvent& event) {
    const bool isMouse = event.source == mouseSource;
    const auto finger = std::ranges::find(fingers, event.source, &Finger::source);
    // A press or release lasts for a whole frame. Later events of the same finger are deferred.
    const bool canApply = finger == fingers.end() ||
                          (finger->touch.phase != Touch::Phase::Began && !HasEnded(finger->touch));
    if (!canApply) return false;
    if (isMouse && event.phase != Touch::Phase::Canceled) mousePosition = event.position;
    if (finger == fingers.end()) {
        if (event.phase != Touch::Phase::Began) return true;
        fingers.push_back(
            {event.source, {FindFreeFingerId(), event.position, event.phase}, event.position});
        if (isMouse) isMouseDown = wasMousePressed = true;
        return true;
    }
    Touch& touch = finger->touch;
    if (event.phase == Touch::Phase::Began) return true;
    // Delays the release if a drag ends in the same frame as its last movement, which would
    // otherwise be lost.
    constexpr float minDragDistance = 20;
    const bool isDragging =
        (touch.phase == Touch::Phase::Moved || touch.position != event.position) &&
        glm::distance(finger->start, event.position) >= minDragDistance;
    if (event.phase == Touch::Phase::Ended && isDragging) {
        touch.position = event.position;
        touch.phase = Touch::Phase::Moved;
        return false;
    }
    if (event.phase != Touch::Phase::Canceled) touch.position = event.position;
    touch.phase = event.phase;
    if (isMouse && HasEnded(touch)) {
        isMouseDown = false;
        wasMouseReleased = true;
    }
    return true;
}

int32_t Input::FindFreeFingerId() const {
    int32_t number = 0;
    while (std::ranges::any_of(
        fingers, [&](const Finger& finger) { return finger.touch.fingerId == number; })) {
        ++number;
    }
    return number;
}

}  // namespace ruvo::host
