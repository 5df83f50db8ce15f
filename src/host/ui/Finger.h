#pragma once

#include <cstdint>
#include <string_view>

#include "host/objects/Node.h"

namespace ruvo::host {

/// Simulates a finger in headless programs. Each call runs the frames that the gesture takes.
///
/// Objects are touched at their centre. They can be specified by path, e.g. "Shop/Buy". Throws if
/// an object doesn't exist or is inactive.
class Finger {
public:
    /// Fingers with different numbers can touch at the same time.
    explicit Finger(int64_t number = 1) : number(number) {}

    // Waits until the tap won't be ignored as accidental. Does nothing if the object disappears in
    // the meantime.
    void Tap(Vector2 point);
    void Tap(const Node& node);
    void Tap(std::string_view path) { Tap(Find(path)); }

    /// Taps without waiting, like an impatient player.
    void TapImmediately(Vector2 point);
    /// Taps the same position twice, even if the object moves or disappears after the first tap.
    void DoubleClick(const Node& node, double pause = 0.1);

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
