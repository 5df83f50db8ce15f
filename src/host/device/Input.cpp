#include "host/device/Input.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <set>

#include "host/Application.h"

namespace ruvo::host {

namespace {

bool IsLifted(const Touch& touch) {
    return touch.phase == Touch::Phase::Ended || touch.phase == Touch::Phase::Canceled;
}

}  // namespace

bool KeyboardEvent::IsPress(Key pressed) const {
    return text.empty() && !isComposing && command == 0 && !isRepeat && key == pressed;
}

Input::Input()
    : inputPhase(Application::Current().Subscribe(FramePhase::Input, [this] { BeginFrame(); })) {}

int32_t Input::MouseFingerId() const {
    const auto finger = std::ranges::find(fingers, mouseSource, &Finger::source);
    return finger == fingers.end() ? -1 : finger->touch.fingerId;
}

bool Input::WasPressed(Key key) const {
    return std::ranges::any_of(keyEvents,
                               [&](const KeyboardEvent& event) { return event.IsPress(key); });
}

void Input::Press(Vector2 position, int64_t source) {
    // Limits the number of pending presses. Otherwise, a slow machine would keep handling them long
    // after the player has stopped.
    constexpr int most = 3;
    const auto isPress = [&](const PointerEvent& other) {
        return other.source == source && other.phase == Touch::Phase::Began;
    };
    if (std::ranges::count_if(pendingPointerEvents, isPress) >= most) return;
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

void Input::CancelAll() {
    std::set<int64_t> sources;
    for (const Finger& finger : fingers) sources.insert(finger.source);
    for (const PointerEvent& event : pendingPointerEvents) sources.insert(event.source);
    for (const int64_t source : sources) Cancel(source);
}

void Input::BeginFrame() {
    keyEvents = std::exchange(pendingKeyEvents, {});
    scrollDelta = std::exchange(pendingScroll, Vector2(0));
    mousePressed = mouseReleased = false;
    std::erase_if(fingers, [](const Finger& finger) { return IsLifted(finger.touch); });
    for (Finger& finger : fingers) finger.touch.phase = Touch::Phase::Stationary;

    std::vector<PointerEvent> left;
    for (const PointerEvent& event : std::exchange(pendingPointerEvents, {})) {
        // Keeps the events of each source in order: if one has to wait, so do all later ones.
        const bool isBehind = std::ranges::any_of(
            left, [&](const PointerEvent& other) { return other.source == event.source; });
        if (isBehind || !Apply(event)) left.push_back(event);
    }
    pendingPointerEvents.insert(pendingPointerEvents.begin(), left.begin(), left.end());

    touches.clear();
    for (const Finger& finger : fingers) touches.push_back(finger.touch);
    std::ranges::sort(touches, {}, &Touch::fingerId);
}

bool Input::Apply(const PointerEvent& event) {
    const bool isMouse = event.source == mouseSource;
    const auto finger = std::ranges::find(fingers, event.source, &Finger::source);
    // A press or release lasts for a whole frame. Later events of the finger have to wait.
    const bool isSettled = finger == fingers.end() ||
                           (finger->touch.phase != Touch::Phase::Began && !IsLifted(finger->touch));
    if (!isSettled) return false;
    if (isMouse && event.phase != Touch::Phase::Canceled) mouse = event.position;
    if (finger == fingers.end()) {
        if (event.phase != Touch::Phase::Began) return true;
        fingers.push_back(
            {event.source, {FindFreeFingerId(), event.position, event.phase}, event.position});
        if (isMouse) mouseDown = mousePressed = true;
        return true;
    }
    Touch& touch = finger->touch;
    if (event.phase == Touch::Phase::Began) return true;
    // Delays the release if a drag ends in the same frame as its last movement, which would
    // otherwise be lost.
    constexpr float minDragDistance = 20;
    const bool isOnItsWay =
        (touch.phase == Touch::Phase::Moved || touch.position != event.position) &&
        glm::distance(finger->start, event.position) >= minDragDistance;
    if (event.phase == Touch::Phase::Ended && isOnItsWay) {
        touch.position = event.position;
        touch.phase = Touch::Phase::Moved;
        return false;
    }
    if (event.phase != Touch::Phase::Canceled) touch.position = event.position;
    touch.phase = event.phase;
    if (isMouse && IsLifted(touch)) {
        mouseDown = false;
        mouseReleased = true;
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
