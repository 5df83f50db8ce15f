#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

#include "base/DateTime.h"

namespace ruvo::host {

/// The one clock behind game time, real time and UTC.
///
/// It runs by itself or, in headless programs, is moved by hand. By hand it always begins at the
/// same date, so that what happens doesn't depend on the day. Real time and UTC may be read on any
/// thread.
class Clock {
public:
    /// A longer frame counts as so many seconds, before the scale. Queued work may take as many.
    static constexpr float maxFrameDelta = 0.1f;
    static constexpr float usualFixedDelta = 0.02f;

    /// Game time in seconds: it moves once a frame, by the frame's step times the scale.
    double Time() const { return InSeconds(time); }
    float DeltaTime() const { return static_cast<float>(InSeconds(delta)); }
    double UnscaledTime() const { return InSeconds(frameStart); }
    float UnscaledDeltaTime() const { return static_cast<float>(InSeconds(unscaledDelta)); }
    float TimeScale() const { return scale; }
    void SetTimeScale(float value) { scale = value > 0 ? value : 0; }
    /// Holds game time, whatever its scale, until the player can go on.
    void SetStill(bool value) { isStill = value; }
    int64_t FrameCount() const { return frames; }
    /// The game time between two fixed steps.
    float FixedDelta() const { return static_cast<float>(InSeconds(fixedStep)); }
    void SetFixedDelta(float seconds);
    /// The share of the next fixed step that has passed, for what is shown between two of them.
    float FixedShare() const;

    /// Seconds since the start, at this moment.
    double RealTime() const { return InSeconds(RealTicks()); }
    DateTime UtcNow() const { return {UtcTicks(), DateTime::Kind::Utc}; }

    /// Moves real time and UTC, and with them the next frame's step.
    void Advance(double seconds);
    void SetUtcNow(DateTime now) { utcShift += now.ticks - UtcTicks(); }

    /// From now on time passes by itself, the date is the device's, and long frames are cut.
    void RunByItself();
    void BeginFrame();
    /// Whether another fixed step fits into the game time that has passed.
    bool TakeFixedStep();

    /// The same times in ticks of 100 ns, which add up without error.
    int64_t TimeTicks() const { return time; }
    int64_t UnscaledTicks() const { return frameStart; }
    int64_t RealTicks() const;

private:
    static double InSeconds(int64_t ticks) {
        return static_cast<double>(ticks) / TimeSpan::ticksPerSecond;
    }
    int64_t UtcTicks() const;

    std::chrono::steady_clock::time_point start;
    std::atomic<bool> runsByItself = false;
    std::atomic<int64_t> moved = 0;
    std::atomic<int64_t> utcShift = 0;
    int64_t frames = 0;
    int64_t frameStart = 0;
    int64_t time = 0;
    int64_t fixedTime = 0;
    int64_t fixedStep = TimeSpan::ticksPerSecond / 50;
    int64_t delta = 0;
    int64_t unscaledDelta = 0;
    float scale = 1;
    bool isStill = false;
};

}  // namespace ruvo::host
