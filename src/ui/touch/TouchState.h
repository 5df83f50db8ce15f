#pragma once

#include <cstdint>

#include "base/Vectors.h"

namespace ruvo {

/// The state of a touch: one of the values up to `StartTouch`, combined with optional flags.
enum class TouchState : int32_t {
    Nope = 0,
    // The mutually exclusive values. Their bits are 1 (up), 2 (down) and 4 (changed in this frame).
    NotTouching = 1,
    Touching = 2,
    EndTouch = 5,
    StartTouch = 6,
    NormalStateMask = 7,
    /// The finger isn't moving.
    Stationary = 1 << 3,
    // User-defined flags for touch handlers.
    UserState1 = 1 << 12,
    UserState2 = 1 << 13,
    UserState3 = 1 << 14,
    UserState4 = 1 << 15,
    /// The finger has been over the UI at some point during this touch.
    Modified = 1 << 30,
    AllMask = 0x7fffffff,
};

constexpr TouchState operator|(TouchState a, TouchState b) {
    return static_cast<TouchState>(static_cast<int32_t>(a) | static_cast<int32_t>(b));
}
constexpr TouchState operator&(TouchState a, TouchState b) {
    return static_cast<TouchState>(static_cast<int32_t>(a) & static_cast<int32_t>(b));
}

/// Returns the state without its flags.
constexpr TouchState NormalState(TouchState state) {
    return state & TouchState::NormalStateMask;
}
constexpr TouchState WithNormalState(TouchState state, TouchState normal) {
    constexpr int32_t flags = static_cast<int32_t>(TouchState::AllMask) &
                              ~static_cast<int32_t>(TouchState::NormalStateMask);
    return (state & static_cast<TouchState>(flags)) | normal;
}
constexpr bool IsDown(TouchState state) {
    return (state & TouchState::Touching) != TouchState::Nope;
}

/// Interface for handlers that receive touches anywhere on the screen. Implementations must also
/// derive from `host::Object`, so that destroyed handlers are no longer called.
class ITouchHandler {
public:
    virtual ~ITouchHandler() = default;
    /// Handles a touch. Called once per frame for each finger. `screenPoint` is in pixels.
    /// `touchId` is -1 for touches emulated by the mouse.
    virtual void HandleTouch(Vector2 screenPoint, int32_t touchId, TouchState state) = 0;
};

}  // namespace ruvo
