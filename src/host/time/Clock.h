#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

#include "base/DateTime.h"

namespace ruvo::host {

/// Provides game time, real time and UTC.
///
/// After `FollowSystemClock`, it follows the device's clock. Otherwise, e.g. in headless programs,
/// it is advanced manually and starts at a fixed date, so that results are reproducible.
///
/// Real time and UTC may be read on any thread.
class Clock {
public:
    /// The maximum game time per frame in seconds, before applying `TimeScale`. Also the time
    /// budget per frame for queued work.
    static constexpr float maxFrameDelta = 0.1f;
    static constexpr float defaultFixedDelta = 0.02f;

    /// Game time in seconds. Advances once per frame, by the frame's duration times `TimeScale`.
    double Time() const { return ToSeconds(time); }
    float DeltaTime() const { return static_cast<float>(ToSeconds(delta)); }
    double UnscaledTime() const { return ToSeconds(frameStart); }
    float UnscaledDeltaTime() const { return static_cast<float>(ToSeconds(unscaledDelta)); }
    float TimeScale() const { return scale; }
    void SetTimeScale(float value) { scale = value > 0 ? value : 0; }
    /// If true, game time stops regardless of `TimeScale`, e.g. while the player is away.
    void SetPaused(bool value) { isPaused = value; }
    int64_t FrameCount() const { return frames; }
    /// The game time between two fixed steps, in seconds.
    float FixedDelta() const { return static_cast<float>(ToSeconds(fixedStep)); }
    void SetFixedDelta(float seconds);
    /// The progress between the last fixed step and the next, from 0 to 1. Used for interpolation.
    float FixedStepProgress() const;

    /// Real time in seconds since the start. Unlike `UnscaledTime`, it advances during a frame.
    double RealTime() const { return ToSeconds(RealTicks()); }
    DateTime UtcNow() const { return {UtcTicks(), DateTime::Kind::Utc}; }

    /// Advances real time and UTC. The next frame becomes longer by the same amount.
    void Advance(double seconds);
    void SetUtcNow(DateTime now) { utcShift += now.ticks - UtcTicks(); }

    /// Makes the clock follow the device's clock and date. From then on, game time advances by at
    /// most `maxFrameDelta` per frame.
    void FollowSystemClock();
    void BeginFrame();
    /// Starts the next fixed step, or returns false if it isn't due yet.
    bool TakeFixedStep();

    /// The same times in ticks of 100 ns, for calculations without rounding errors.
    int64_t TimeTicks() const { return time; }
    int64_t UnscaledTicks() const { return frameStart; }
    int64_t RealTicks() const;

private:
    static double ToSeconds(int64_t ticks) {
        return static_cast<double>(ticks) / TimeSpan::ticksPerSecond;
    }
    int64_t UtcTicks() const;

    std::chrono::steady_clock::time_point start;
    std::atomic<bool> followsSystemClock = false;
    std::atomic<int64_t> manualAdvance = 0;
    std::atomic<int64_t> utcShift = 0;
    int64_t frames = 0;
    int64_t frameStart = 0;
    int64_t time = 0;
    int64_t fixedTime = 0;
    int64_t fixedStep = TimeSpan::ticksPerSecond / 50;
    int64_t delta = 0;
    int64_t unscaledDelta = 0;
    float scale = 1;
    bool isPaused = false;
};

}  // namespace ruvo::host
