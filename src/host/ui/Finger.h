#pragma once

#include <cstdint>
#include <string_view>

#include "host/objects/Node.h"

namespace ruvo::host {

/// Plays a player's finger, for programs without one. Every call plays the frames that it takes.
///
/// Objects are touched in the middle of their rectangles, and may be named by their paths, such as
/// "Shop/Buy". An object that is not there or not active is an error.
class Finger {
public:
    /// Fingers with different numbers can touch at the same time.
    explicit Finger(int64_t number = 1) : number(number) {}

    // Looks before it taps, and so never double-clicks. An object that goes meanwhile isn't tapped.
    void Tap(Vector2 point);
    void Tap(const Node& node);
    void Tap(std::string_view path) { Tap(Find(path)); }

    /// As players do who can't wait.
    void TapAtOnce(Vector2 point);
    /// Twice in the same place, whatever the first half has changed there.
    void DoubleClick(const Node& node, double pause = 0.1);

    void Press(Vector2 point);
    void Press(std::string_view path) { Press(MiddleOf(path)); }
    void MoveTo(Vector2 point, double seconds = 0.1);
    void MoveBy(Vector2 distance, double seconds = 0.1) { MoveTo(place + distance, seconds); }
    void Release();

    static Vector2 MiddleOf(const Node& node);
    static Vector2 MiddleOf(std::string_view path) { return MiddleOf(Find(path)); }

private:
    static const Node& Find(std::string_view path);

    int64_t number;
    Vector2 place{0};
};

}  // namespace ruvo::host
