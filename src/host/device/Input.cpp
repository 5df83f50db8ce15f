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

bool Typing::IsPress(Key pressed) const {
    return text.empty() && !isComposed && command == 0 && !isHeld && key == pressed;
}

Input::Input()
    : inputTurn(Application::Current().During(FramePhase::Input, [this] { BeginFrame(); })) {}

int32_t Input::MouseFinger() const {
    const auto finger = std::ranges::find(fingers, mouseSource, &Finger::source);
    return finger == fingers.end() ? -1 : finger->touch.finger;
}

bool Input::WasPressed(Key key) const {
    return std::ranges::any_of(typed, [&](const Typing& typing) { return typing.IsPress(key); });
}

void Input::Press(Vector2 position, int64_t source) {
    // A slow machine would otherwise play on for minutes after the player has stopped.
    constexpr int most = 3;
    const auto isPress = [&](const Happening& other) {
        return other.source == source && other.phase == Touch::Phase::Began;
    };
    if (std::ranges::count_if(waiting, isPress) >= most) return;
    waiting.push_back({source, position, Touch::Phase::Began});
}

void Input::Move(Vector2 position, int64_t source) {
    waiting.push_back({source, position, Touch::Phase::Moved});
}

void Input::Release(Vector2 position, int64_t source) {
    waiting.push_back({source, position, Touch::Phase::Ended});
}

void Input::Cancel(int64_t source) {
    waiting.push_back({source, {}, Touch::Phase::Canceled});
}

void Input::CancelAll() {
    std::set<int64_t> sources;
    for (const Finger& finger : fingers) sources.insert(finger.source);
    for (const Happening& happening : waiting) sources.insert(happening.source);
    for (const int64_t source : sources) Cancel(source);
}

void Input::BeginFrame() {
    typed = std::exchange(waitingTyping, {});
    wheelTurn = std::exchange(waitingTurn, Vector2(0));
    mousePressed = mouseReleased = false;
    std::erase_if(fingers, [](const Finger& finger) { return IsLifted(finger.touch); });
    for (Finger& finger : fingers) finger.touch.phase = Touch::Phase::Stationary;

    std::vector<Happening> left;
    for (const Happening& happening : std::exchange(waiting, {})) {
        // What waits keeps back all that its source did later.
        const bool isBehind = std::ranges::any_of(
            left, [&](const Happening& other) { return other.source == happening.source; });
        if (isBehind || !Take(happening)) left.push_back(happening);
    }
    waiting.insert(waiting.begin(), left.begin(), left.end());

    touches.clear();
    for (const Finger& finger : fingers) touches.push_back(finger.touch);
    std::ranges::sort(touches, {}, &Touch::finger);
}

bool Input::Take(const Happening& happening) {
    const bool isMouse = happening.source == mouseSource;
    const auto finger = std::ranges::find(fingers, happening.source, &Finger::source);
    // A press is seen for a whole frame, at its own place.
    const bool isSettled = finger == fingers.end() ||
                           (finger->touch.phase != Touch::Phase::Began && !IsLifted(finger->touch));
    if (!isSettled) return false;
    if (isMouse && happening.phase != Touch::Phase::Canceled) mouse = happening.position;
    if (finger == fingers.end()) {
        if (happening.phase != Touch::Phase::Began) return true;
        fingers.push_back({happening.source,
                           {FreeNumber(), happening.position, happening.phase},
                           happening.position});
        if (isMouse) mouseDown = mousePressed = true;
        return true;
    }
    Touch& touch = finger->touch;
    if (happening.phase == Touch::Phase::Began) return true;
    // In a long frame, a finger moves on and goes. Its way counts, too, unless it only taps.
    constexpr float shortestDrag = 20;
    const bool isOnItsWay =
        (touch.phase == Touch::Phase::Moved || touch.position != happening.position) &&
        glm::distance(finger->start, happening.position) >= shortestDrag;
    if (happening.phase == Touch::Phase::Ended && isOnItsWay) {
        touch.position = happening.position;
        touch.phase = Touch::Phase::Moved;
        return false;
    }
    if (happening.phase != Touch::Phase::Canceled) touch.position = happening.position;
    touch.phase = happening.phase;
    if (isMouse && IsLifted(touch)) {
        mouseDown = false;
        mouseReleased = true;
    }
    return true;
}

int32_t Input::FreeNumber() const {
    int32_t number = 0;
    while (std::ranges::any_of(
        fingers, [&](const Finger& finger) { return finger.touch.finger == number; })) {
        ++number;
    }
    return number;
}

}  // namespace ruvo::host
