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

/// An animation of a value, e.g. `MoveX(panel, 0, 0.3f).Ease(Ease::OutBack).Then([=] { … })`. Call
/// `Play` to start it.
///
/// The initial value is read when the tween starts. Tweens also run on inactive objects. If the
/// target is destroyed, the tween ends without calling any more callbacks.
class Tween {
public:
    /// Sets the value for a progress from 0 to 1.
    using Step = std::function<void(float share)>;

    /// `begin` is called when the tween starts. It reads the initial value, and returns the
    /// function that updates the value.
    Tween(Object& target, float seconds, std::function<Step()> begin);

    Tween& Ease(Ease value) { return ease = value, *this; }
    /// Makes the tween run in real time, even while game time is stopped.
    Tween& InRealTime() { return isRealTime = true, *this; }
    Tween& OnStart(std::function<void()> callback) { return onStart = std::move(callback), *this; }
    /// Sets a callback for each update. It receives the eased progress.
    Tween& OnStep(Step callback) { return onStep = std::move(callback), *this; }
    Tween& Then(std::function<void()> callback) { return onEnd = std::move(callback), *this; }

private:
    friend class Tweens;

    Ref<Object> target;
    /// The target's node, or the target itself if it isn't a component. Only used for comparisons,
    /// because it may have been destroyed.
    const Object* owner;
    float seconds;
    std::function<Step()> begin;
    std::function<void()> onStart, onEnd;
    Step onStep;
    host::Ease ease = host::Ease::OutQuad;
    bool isRealTime = false;
};

/// Creates a tween for any value from a getter and a setter.
template <class Value, std::invocable Get, std::invocable<Value> Set>
Tween Change(Object& target, Get get, Set set, Value end, float seconds) {
    return Tween(target, seconds, [=] {
        return [=, start = Value(get())](float progress) {
            set(start * (1 - progress) + end * progress);
        };
    });
}
/// Creates a delay in a sequence of tweens.
Tween Pause(Object& target, float seconds);
/// Animates the local position.
Tween MoveTo(Node& node, Vector3 position, float seconds);
Tween ScaleTo(Node& node, Vector3 scale, float seconds);
/// Rotates by Euler angles in degrees.
Tween RotateBy(Node& node, Vector3 degrees, float seconds);
/// Whether a shake fades out.
enum class Fading { None, Out };
/// Shakes the local position in the xy plane by up to `strength`, ten times per second.
Tween ShakePosition(Node& node, float strength, float seconds, Fading fading = Fading::Out);
Tween ShakeScale(Node& node, float strength, float seconds, Fading fading = Fading::Out);

/// A handle to a running sequence of tweens.
class TweenHandle {
public:
    TweenHandle() = default;

    bool IsRunning() const;
    /// Stops the tweens at their current values, without calling their callbacks.
    void Stop();
    /// Seconds since the current tween started.
    float Elapsed() const;

private:
    friend class Tweens;

    std::weak_ptr<struct TweenRun> run;
};

/// Plays tweens one after another. The first one starts in the next `FramePhase::Tweens`, possibly
/// still in this frame.
TweenHandle Play(std::vector<Tween> tweens);
template <std::same_as<Tween>... More>
TweenHandle Play(const Tween& first, const More&... more) {
    return Play(std::vector<Tween>{first, more...});
}
/// Repeats a sequence of tweens until it is stopped.
TweenHandle PlayForever(std::vector<Tween> tweens);
/// Stops all sequences that are currently animating the target or, for a node, its components.
void StopTweens(const Object& target);

}  // namespace ruvo::host
