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

/// A value on its way: `MoveX(panel, 0, 0.3f).Ease(Ease::OutBack).Then([=] { … })`. `Play` starts
/// it.
///
/// The start value is read when its turn comes. Once the target is gone, nothing of the tween
/// happens any more, its callbacks included. It runs on inactive objects too.
class Tween {
public:
    /// Puts the value at a share of the way.
    using Step = std::function<void(float share)>;

    /// `begin` reads the start value and gives the steps.
    Tween(Object& target, float seconds, std::function<Step()> begin);

    Tween& Ease(Ease value) { return ease = value, *this; }
    /// Goes on while the game time stands still.
    Tween& InRealTime() { return isRealTime = true, *this; }
    Tween& OnStart(std::function<void()> callback) { return onStart = std::move(callback), *this; }
    /// Gets the share of the way at each step.
    Tween& OnStep(Step callback) { return onStep = std::move(callback), *this; }
    Tween& Then(std::function<void()> callback) { return onEnd = std::move(callback), *this; }

private:
    friend class Tweens;

    Ref<Object> target;
    /// The node that the target is or belongs to, for comparing only.
    const Object* owner;
    float seconds;
    std::function<Step()> begin;
    std::function<void()> onStart, onEnd;
    Step onStep;
    host::Ease ease = host::Ease::OutQuad;
    bool isRealTime = false;
};

/// Changes any value: `get` reads it, `set` writes it.
template <class Value, std::invocable Get, std::invocable<Value> Set>
Tween Change(Object& target, Get get, Set set, Value end, float seconds) {
    return Tween(target, seconds, [=] {
        return [=, start = Value(get())](float share) { set(start * (1 - share) + end * share); };
    });
}
/// Lets time pass.
Tween Pause(Object& target, float seconds);
/// Changes the local position.
Tween MoveTo(Node& node, Vector3 position, float seconds);
Tween ScaleTo(Node& node, Vector3 scale, float seconds);
/// Turns by Euler angles in degrees.
Tween TurnBy(Node& node, Vector3 degrees, float seconds);
/// How the strength of a shake goes on.
enum class Fading { None, Out };
/// Shakes the local position in the plane, ten times a second and this far at most.
Tween ShakePosition(Node& node, float strength, float seconds, Fading fading = Fading::Out);
Tween ShakeScale(Node& node, float strength, float seconds, Fading fading = Fading::Out);

/// Running tweens, for those who may want to stop them.
class TweenHandle {
public:
    TweenHandle() = default;

    bool IsRunning() const;
    /// Ends them where they are, without their callbacks.
    void Stop();
    /// Seconds since the current one began.
    float Elapsed() const;

private:
    friend class Tweens;

    std::weak_ptr<struct TweenRun> run;
};

/// Plays one after another, from the next turn of the tweens on, which may be in this frame.
TweenHandle Play(std::vector<Tween> tweens);
template <std::same_as<Tween>... More>
TweenHandle Play(const Tween& first, const More&... more) {
    return Play(std::vector<Tween>{first, more...});
}
/// Starts over after the last one, until stopped.
TweenHandle PlayForever(std::vector<Tween> tweens);
/// Stops all that moves the target at this moment, with what would follow. The target may be a
/// node, which stands for its components too.
void StopTweens(const Object& target);

}  // namespace ruvo::host
