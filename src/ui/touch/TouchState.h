#pragma once

#include <cstdint>

#include "base/Vectors.h"

namespace ruvo {

/// What a finger does at the moment: one of the five normal states, with marks.
enum class TouchState : int32_t {
    Nope = 0,
    // Bits of the normal state: 1 is up, 2 is down, 4 is just now.
    NotTouching = 1,
    Touching = 2,
    EndTouch = 5,
    StartTouch = 6,
    NormalStateMask = 7,
    /// It rests.
    Stationary = 1 << 3,
    // For those who handle touches.
    UserState1 = 1 << 12,
    UserState2 = 1 << 13,
    UserState3 = 1 << 14,
    UserState4 = 1 << 15,
    /// The finger has been over the interface since it came down.
    Modified = 1 << 30,
    AllMask = 0x7fffffff,
};

constexpr TouchState operator|(TouchState a, TouchState b) {
    return static_cast<TouchState>(static_cast<int32_t>(a) | static_cast<int32_t>(b));
}
constexpr TouchState operator&(TouchState a, TouchState b) {
    return static_cast<TouchState>(static_cast<int32_t>(a) & static_cast<int32_t>(b));
}

/// The state without its marks.
constexpr TouchState NormalState(TouchState state) {
    return state & TouchState::NormalStateMask;
}
constexpr TouchState WithNormalState(TouchState state, TouchState normal) {
    constexpr int32_t marks = static_cast<int32_t>(TouchState::AllMask) &
                              ~static_cast<int32_t>(TouchState::NormalStateMask);
    return (state & static_cast<TouchState>(marks)) | normal;
}
constexpr bool IsDown(TouchState state) {
    return (state & TouchState::Touching) != TouchState::Nope;
}

/// Hears touches anywhere on the screen, once a frame for each finger. It is a `host::Object`, so
/// that nobody calls one that is gone.
class ITouchHandler {
public:
    virtual ~ITouchHandler() = default;
    /// The point is in pixels. The mouse of a device without touch has the id -1.
    virtual void HandleTouch(Vector2 screenPoint, int32_t touchId, TouchState state) = 0;
};

}  // namespace ruvo
