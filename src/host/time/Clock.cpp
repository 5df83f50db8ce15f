#include "host/time/Clock.h"

#include <algorithm>
#include <ctime>
#include <utility>

#include "base/Numbers.h"

namespace ruvo::host {

namespace {

int64_t ToTicks(std::chrono::nanoseconds time) {
    return time.count() / 100;
}

/// Returns the monotonic time since boot, including time during which the device was asleep.
std::chrono::steady_clock::time_point SteadyNow() {
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return std::chrono::steady_clock::time_point(std::chrono::seconds(time.tv_sec) +
                                                 std::chrono::nanoseconds(time.tv_nsec));
}

constexpr int64_t maxStep = TimeSpan::ticksPerSecond / 10;

/// The initial date of a manually advanced clock, far from the end of any day, week or month.
constexpr std::chrono::system_clock::time_point manualStartDate =
    std::chrono::sys_days(std::chrono::year(2026) / 6 / 15) + std::chrono::hours(12);

}  // namespace

int64_t Clock::RealTicks() const {
    if (!followsSystemClock) return manualTicks;
    return manualTicks + ToTicks(SteadyNow() - start);
}

int64_t Clock::UtcTicks() const {
    const auto date = followsSystemClock ? std::chrono::system_clock::now() : manualStartDate;
    return DateTime::unixEpochTicks + ToTicks(date.time_since_epoch()) + manualTicks + utcOffset;
}

void Clock::Advance(double seconds) {
    manualTicks += RoundHalfEven<int64_t>(seconds * TimeSpan::ticksPerSecond);
}

void Clock::FollowSystemClock() {
    if (followsSystemClock) return;
    start = SteadyNow();
    followsSystemClock = true;
}

void Clock::BeginFrame() {
    const int64_t now = RealTicks();
    unscaledDelta = now - std::exchange(frameStart, now);
    const int64_t step = followsSystemClock ? std::min(unscaledDelta, maxStep) : unscaledDelta;
    delta = isPaused ? 0 : RoundHalfEven<int64_t>(static_cast<double>(step) * scale);
    time += delta;
    ++frameCount;
}

void Clock::SetFixedDeltaTime(float seconds) {
    fixedStep = std::max<int64_t>(
        1, RoundHalfEven<int64_t>(static_cast<double>(seconds) * TimeSpan::ticksPerSecond));
}

float Clock::FixedStepProgress() const {
    const auto elapsed = static_cast<double>(time - fixedTime);
    return static_cast<float>(std::clamp(elapsed / static_cast<double>(fixedStep), 0.0, 1.0));
}

bool Clock::TryBeginFixedStep() {
    if (fixedTime + fixedStep > time) return false;
    fixedTime += fixedStep;
    return true;
}

}  // namespace ruvo::host
