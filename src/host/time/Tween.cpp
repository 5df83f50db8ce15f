#include "host/time/Tween.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/trigonometric.hpp>

#include "base/DateTime.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/Random.h"
#include "host/objects/Node.h"
#include "host/time/Clock.h"

namespace ruvo::host {

Tween::Tween(Object& target, float seconds, std::function<Updater()> createUpdater)
    : target(&target), owner(&target), seconds(seconds), createUpdater(std::move(createUpdater)) {
    if (const auto* component = dynamic_cast<Component*>(&target)) owner = &component->GetNode();
}

struct TweenRun {
    std::vector<Tween> tweens;
    bool isEndless;
    std::size_t current = 0;
    /// The start time of the current tween in ticks, in game time or real time.
    int64_t start = 0;
    Tween::Updater step;
    bool isFinished = false;
};

/// Updates all running tweens once per frame.
class Tweens {
public:
    Tweens()
        : tweenPhase(
              Application::Current().Subscribe(FramePhase::Tweens, [this] { UpdateAll(); })) {}

    TweenHandle Play(std::vector<Tween> tweens, bool isEndless) {
        TweenHandle handle;
        if (tweens.empty()) return handle;
        auto run = std::make_shared<TweenRun>(std::move(tweens), isEndless);
        run->start = Now(run->tweens.front());
        handle.sequence = run;
        runs.push_back(std::move(run));
        return handle;
    }

    void Stop(const Object& target) {
        for (const auto& run : runs) {
            const Tween& tween = run->tweens[run->current];
            if (tween.target && (tween.target == &target || tween.owner == &target)) {
                run->isFinished = true;
            }
        }
    }

    static float Elapsed(const TweenRun& run) {
        const int64_t ticks = Now(run.tweens[run.current]) - run.start;
        return static_cast<float>(ticks) / TimeSpan::ticksPerSecond;
    }

private:
    static int64_t Now(const Tween& tween) {
        const auto& clock = Service<Clock>();
        return tween.isRealTime ? clock.UnscaledTicks() : clock.TimeTicks();
    }

    void UpdateAll() {
        // Tweens that are started by callbacks begin in the next frame.
        const std::size_t count = runs.size();
        for (std::size_t i = 0; i < count; ++i) {
            const auto run = runs[i];
            try {
                Move(*run);
            } catch (...) {
                run->isFinished = true;
                Log::CurrentException("A tween failed");
            }
        }
        std::erase_if(runs, [](const auto& run) { return run->isFinished; });
    }

    static void Move(TweenRun& run) {
        // Plays each tween at most once per frame. Otherwise, an endless sequence without a
        // duration would never return.
        for (std::size_t left = run.tweens.size(); left > 0 && !run.isFinished; --left) {
            Tween& tween = run.tweens[run.current];
            const int64_t now = Now(tween);
            int64_t length = 0;
            if (tween.target) {
                length = Truncate<int64_t>(tween.seconds * double{TimeSpan::ticksPerSecond});
                if (!UpdateTween(run, tween, length > 0 ? double(now - run.start) / length : 1))
                    return;
            }
            Advance(run, now, length);
        }
    }

    /// Updates a tween. Returns true when it is finished.
    static bool UpdateTween(TweenRun& run, Tween& tween, double progress) {
        if (!run.step) {
            run.step = tween.createUpdater();
            if (tween.onStart) tween.onStart();
            if (run.isFinished || !tween.target) return !run.isFinished;
        }
        const bool isEnd = progress >= 1;
        const float eased = isEnd ? 1 : Evaluate(tween.ease, static_cast<float>(progress));
        run.step(eased);
        if (tween.onUpdate && !run.isFinished && tween.target) tween.onUpdate(eased);
        if (isEnd && tween.onEnd && !run.isFinished && tween.target) tween.onEnd();
        return isEnd && !run.isFinished;
    }

    /// Starts the next tween at the exact time at which the previous one ended.
    static void Advance(TweenRun& run, int64_t now, int64_t length) {
        const int64_t overshoot = now - run.start - length;
        run.step = nullptr;
        if (++run.current == run.tweens.size()) {
            const bool hasLiveTarget = std::ranges::any_of(
                run.tweens, [](const Tween& tween) { return bool(tween.target); });
            run.current = 0;
            run.isFinished = !run.isEndless || !hasLiveTarget;
        }
        run.start = Now(run.tweens[run.current]) - overshoot;
    }

    std::vector<std::shared_ptr<TweenRun>> runs;
    Subscription tweenPhase;
};

bool TweenHandle::IsRunning() const {
    const auto running = sequence.lock();
    return running && !running->isFinished;
}

void TweenHandle::Stop() {
    if (const auto running = sequence.lock()) running->isFinished = true;
}

float TweenHandle::Elapsed() const {
    const auto running = sequence.lock();
    return running ? Tweens::Elapsed(*running) : 0;
}

TweenHandle Play(std::vector<Tween> tweens) {
    return Service<Tweens>().Play(std::move(tweens), false);
}

TweenHandle PlayForever(std::vector<Tween> tweens) {
    return Service<Tweens>().Play(std::move(tweens), true);
}

void StopTweens(const Object& target) {
    Service<Tweens>().Stop(target);
}

Tween Pause(Object& target, float seconds) {
    return Tween(target, seconds, [] { return [](float) {}; });
}

Tween MoveTo(Node& node, Vector3 position, float seconds) {
    Transform& transform = node.transform;
    return Change(
        node, [&] { return transform.Position(); },
        [&](Vector3 value) { transform.SetPosition(value); }, position, seconds);
}

Tween ScaleTo(Node& node, Vector3 scale, float seconds) {
    Transform& transform = node.transform;
    return Change(
        node, [&] { return transform.Scale(); }, [&](Vector3 value) { transform.SetScale(value); },
        scale, seconds);
}

Tween RotateBy(Node& node, Vector3 degrees, float seconds) {
    return Tween(node, seconds, [&node, degrees] {
        return [&node, degrees, start = node.transform.EulerAngles()](float progress) {
            node.transform.SetEulerAngles(start + degrees * progress);
        };
    });
}

namespace {

/// Returns the offsets of a shake, which alternate between opposite sides in random directions. The
/// first and the last are 0.
std::vector<Vector3> CreateShakeOffsets(float strength, float seconds, ShakeFade fade) {
    constexpr float swingsPerSecond = 10;
    auto& random = Service<Random>();
    const int swings = std::max(2, static_cast<int>(std::lround(seconds * swingsPerSecond)));
    std::vector<Vector3> path(static_cast<std::size_t>(swings) + 1, Vector3(0));
    float degrees = random.Range(0, 360);
    for (int i = 1; i < swings; ++i) {
        const float left = 1 - static_cast<float>(i) / static_cast<float>(swings);
        const float amplitude = strength * (fade == ShakeFade::Out ? left : 1);
        const float angle = glm::radians(degrees);
        path[static_cast<std::size_t>(i)] =
            Vector3(std::cos(angle), std::sin(angle), 0) * amplitude;
        degrees += 180 + random.Range(-45, 45);
    }
    return path;
}

template <class Get, class Set>
Tween Shake(Node& node, Get get, Set set, float strength, float seconds, ShakeFade fade) {
    return Tween(node, seconds,
                 [=] {
                     return [set, start = get(),
                             path = CreateShakeOffsets(strength, seconds, fade)](float progress) {
                         const float pathPosition = progress * static_cast<float>(path.size() - 1);
                         const auto from =
                             std::min(static_cast<std::size_t>(pathPosition), path.size() - 2);
                         const float fraction = pathPosition - static_cast<float>(from);
                         set(start + glm::mix(path[from], path[from + 1], fraction));
                     };
                 })
        .Ease(Ease::Linear);
}

}  // namespace

Tween ShakePosition(Node& node, float strength, float seconds, ShakeFade fade) {
    Transform& transform = node.transform;
    return Shake(
        node, [&] { return transform.Position(); },
        [&](Vector3 value) { transform.SetPosition(value); }, strength, seconds, fade);
}

Tween ShakeScale(Node& node, float strength, float seconds, ShakeFade fade) {
    Transform& transform = node.transform;
    return Shake(
        node, [&] { return transform.Scale(); }, [&](Vector3 value) { transform.SetScale(value); },
        strength, seconds, fade);
}

}  // namespace ruvo::host
