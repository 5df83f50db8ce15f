#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

#include "base/DateTime.h"

namespace ruvo::host {

/// Provides game time, real time and UTC. Real time and UTC may be read from any thread.
///
/// Until `FollowSystemClock` is called, time is simulated, so that results are reproducible: it
/// starts at a fixed date and only advances when `Advance` is called.
class Clock {
public:
    /// The maximum duration of a frame in game time, in seconds, before `TimeScale` is applied.
    /// Also the per-frame time budget for queued work.
    static constexpr float maxFrameDelta = 0.1f;
    static constexpr float defaultFixedDeltaTime = 0.02f;

    /// Returns the game time in seconds. It is scaled by `TimeScale` and constant within a frame.
    double Time() const { return ToSeconds(time); }
    float DeltaTime() const { return static_cast<float>(ToSeconds(delta)); }
    double UnscaledTime() const { return ToSeconds(frameStart); }
    float UnscaledDeltaTime() const { return static_cast<float>(ToSeconds(unscaledDelta)); }
    float TimeScale() const { return scale; }
    void SetTimeScale(float value) { scale = value > 0 ? value : 0; }
    /// Pauses or resumes game time without changing `TimeScale`.
    void SetPaused(bool value) { isPaused = value; }
    int64_t FrameCount() const { return frameCount; }
    /// Returns the interval between fixed steps, in seconds of game time.
    float FixedDeltaTime() const { return static_cast<float>(ToSeconds(fixedStep)); }
    void SetFixedDeltaTime(float seconds);
    /// Returns the elapsed fraction of the current fixed step, from 0 to 1, for interpolation.
    float FixedStepProgress() const;

    /// Returns the real time in seconds since the clock started. Unlike `UnscaledTime`, it also
    /// advances within a frame.
    double RealTime() const { return ToSeconds(RealTicks()); }
    DateTime UtcNow() const { return {UtcTicks(), DateTime::Kind::Utc}; }

    /// Advances real time and UTC manually. Game time advances in the next frame.
    void Advance(double seconds);
    void SetUtcNow(DateTime now) { utcOffset += now.ticks - UtcTicks(); }

    /// Starts following the system clock, and limits game time to `maxFrameDelta` per frame.
    void FollowSystemClock();
    void BeginFrame();
    /// If the next fixed step is due, begins it and returns true.
    bool TryBeginFixedStep();

    /// Returns the game time in 100 ns ticks, for exact calculations.
    int64_t TimeTicks() const { return time; }
    /// Returns the unscaled time in 100 ns ticks.
    int64_t UnscaledTicks() const { return frameStart; }
    /// Returns the real time in 100 ns ticks.
    int64_t RealTicks() const;

private:
    static double ToSeconds(int64_t ticks) {
        return static_cast<double>(ticks) / TimeSpan::ticksPerSecond;
    }
    int64_t UtcTicks() const;

    std::chrono::steady_clock::time_point start;
    std::atomic<bool> followsSystemClock = false;
    std::atomic<int64_t> manualTicks = 0;
    std::atomic<int64_t> utcOffset = 0;
    int64_t frameCount = 0;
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
