#pragma once

#include <concepts>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "base/Vectors.h"
#include "host/objects/Object.h"
#include "host/time/Ease.h"

namespace ruvo::host {

class Node;

/// Animates a value over time, e.g. `MoveX(panel, 0, 0.3f).Ease(Ease::OutBack).Then([=] { … })`.
/// Call `Play` to start the tween.
///
/// The initial value is read when the tween starts. Tweens also run on inactive objects. If the
/// target is destroyed, the tween ends without invoking any more callbacks.
class Tween {
public:
    /// A function that updates the animated value. `progress` runs from 0 to 1, but some easing
    /// functions overshoot this range.
    using Updater = std::function<void(float progress)>;

    /// Creates a tween. `createUpdater` is called when the tween starts, so that it can read the
    /// initial value.
    Tween(Object& target, float seconds, std::function<Updater()> createUpdater);

    Tween& Ease(Ease value) { return ease = value, *this; }
    /// Makes the tween run in real time, so that it continues while game time is paused.
    Tween& InRealTime() { return isRealTime = true, *this; }
    Tween& OnStart(std::function<void()> callback) { return onStart = std::move(callback), *this; }
    /// Sets a callback that receives the eased progress on each update.
    Tween& OnUpdate(Updater callback) { return onUpdate = std::move(callback), *this; }
    Tween& Then(std::function<void()> callback) { return onEnd = std::move(callback), *this; }

private:
    friend class Tweens;

    Ref<Object> target;
    /// The target's node, or the target itself if it isn't a component. May be dangling, so it must
    /// not be dereferenced.
    const Object* owner;
    float seconds;
    std::function<Updater()> createUpdater;
    std::function<void()> onStart, onEnd;
    Updater onUpdate;
    host::Ease ease = host::Ease::OutQuad;
    bool isRealTime = false;
};

/// Creates a tween that animates a value through a getter and a setter.
template <class Value, std::invocable Get, std::invocable<Value> Set>
Tween Change(Object& target, Get get, Set set, Value end, float seconds) {
    return Tween(target, seconds, [=] {
        return [=, start = Value(get())](float progress) {
            set(start * (1 - progress) + end * progress);
        };
    });
}
/// Creates an empty tween, for use as a delay between other tweens.
Tween Pause(Object& target, float seconds);
/// Creates a tween that moves an object to a local position.
Tween MoveTo(Node& node, Vector3 position, float seconds);
Tween ScaleTo(Node& node, Vector3 scale, float seconds);
/// Creates a tween that rotates an object by Euler angles in degrees, relative to its initial
/// rotation.
Tween RotateBy(Node& node, Vector3 degrees, float seconds);
/// Whether a shake keeps its full strength or fades out.
enum class ShakeFade { None, Out };
/// Creates a tween that shakes an object in its parent's xy plane. `strength` is the maximum
/// offset.
Tween ShakePosition(Node& node, float strength, float seconds, ShakeFade fade = ShakeFade::Out);
Tween ShakeScale(Node& node, float strength, float seconds, ShakeFade fade = ShakeFade::Out);

/// A handle to a running sequence of tweens.
class TweenHandle {
public:
    TweenHandle() = default;

    bool IsRunning() const;
    /// Stops the sequence without invoking any more callbacks. Leaves the animated values as they
    /// are.
    void Stop();
    /// Returns the time since the current tween started, in seconds.
    float Elapsed() const;

private:
    friend class Tweens;

    std::weak_ptr<struct TweenRun> sequence;
};

/// Plays tweens one after another, starting in the next `FramePhase::Tweens`.
TweenHandle Play(std::vector<Tween> tweens);
template <std::same_as<Tween>... More>
TweenHandle Play(const Tween& first, const More&... more) {
    return Play(std::vector<Tween>{first, more...});
}
/// Plays a sequence of tweens in a loop until it is stopped.
TweenHandle PlayForever(std::vector<Tween> tweens);
/// Stops all sequences that are currently animating the target. If the target is a node, this
/// includes sequences that animate its components.
void StopTweens(const Object& target);

}  // namespace ruvo::host
