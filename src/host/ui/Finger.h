#pragma once

#include <cstdint>
#include <string_view>

#include "host/objects/Node.h"

namespace ruvo::host {

/// Simulates touch gestures in headless mode. Each call runs as many frames as the gesture takes.
///
/// Objects are touched at their centre. They can also be specified by path, e.g. "Shop/Buy".
/// Functions throw if the object doesn't exist or is inactive.
class Finger {
public:
    /// Creates a finger. Fingers with different numbers can touch the screen at the same time.
    explicit Finger(int64_t number = 1) : number(number) {}

    // Waits until the tap would no longer be ignored as accidental, but at most 60 frames, then
    // taps. Does nothing if the object disappears in the meantime.
    void Tap(Vector2 point);
    void Tap(const Node& node);
    void Tap(std::string_view path) { Tap(Find(path)); }

    /// Taps immediately, even if the tap may be ignored as accidental.
    void TapImmediately(Vector2 point);
    /// Taps an object twice, `pause` seconds apart. Both taps are at the same screen position, even
    /// if the object moves or disappears.
    void DoubleTap(const Node& node, double pause = 0.1);

    void Press(Vector2 point);
    void Press(std::string_view path) { Press(GetCenter(path)); }
    void MoveTo(Vector2 point, double seconds = 0.1);
    void MoveBy(Vector2 distance, double seconds = 0.1) { MoveTo(position + distance, seconds); }
    void Release();

    static Vector2 GetCenter(const Node& node);
    static Vector2 GetCenter(std::string_view path) { return GetCenter(Find(path)); }

private:
    static const Node& Find(std::string_view path);

    int64_t number;
    Vector2 position{0};
};

}  // namespace ruvo::host
