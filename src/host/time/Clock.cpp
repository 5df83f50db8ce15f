#include "host/time/Clock.h"

#include <algorithm>
#include <ctime>
#include <utility>

#include "base/Numbers.h"

namespace ruvo::host {

namespace {

int64_t InTicks(std::chrono::nanoseconds time) {
    return time.count() / 100;
}

/// It goes on while the device sleeps, and nobody can set it.
std::chrono::steady_clock::time_point SteadyNow() {
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return std::chrono::steady_clock::time_point(std::chrono::seconds(time.tv_sec) +
                                                 std::chrono::nanoseconds(time.tv_nsec));
}

constexpr int64_t maxStep = TimeSpan::ticksPerSecond / 10;

/// Far from the end of its day, its week and its month.
constexpr std::chrono::system_clock::time_point firstDateByHand =
    std::chrono::sys_days(std::chrono::year(2026) / 6 / 15) + std::chrono::hours(12);

}  // namespace

int64_t Clock::RealTicks() const {
    if (!runsByItself) return moved;
    return moved + InTicks(SteadyNow() - start);
}

int64_t Clock::UtcTicks() const {
    const auto date = runsByItself ? std::chrono::system_clock::now() : firstDateByHand;
    return DateTime::unixEpochTicks + InTicks(date.time_since_epoch()) + moved + utcShift;
}

void Clock::Advance(double seconds) {
    moved += RoundHalfEven<int64_t>(seconds * TimeSpan::ticksPerSecond);
}

void Clock::RunByItself() {
    if (runsByItself) return;
    start = SteadyNow();
    runsByItself = true;
}

void Clock::BeginFrame() {
    const int64_t now = RealTicks();
    unscaledDelta = now - std::exchange(frameStart, now);
    const int64_t step = runsByItself ? std::min(unscaledDelta, maxStep) : unscaledDelta;
    delta = isStill ? 0 : RoundHalfEven<int64_t>(static_cast<double>(step) * scale);
    time += delta;
    ++frames;
}

void Clock::SetFixedDelta(float seconds) {
    fixedStep = std::max<int64_t>(
        1, RoundHalfEven<int64_t>(static_cast<double>(seconds) * TimeSpan::ticksPerSecond));
}

float Clock::FixedShare() const {
    const auto passed = static_cast<double>(time - fixedTime);
    return static_cast<float>(std::clamp(passed / static_cast<double>(fixedStep), 0.0, 1.0));
}

bool Clock::TakeFixedStep() {
    if (fixedTime + fixedStep > time) return false;
    fixedTime += fixedStep;
    return true;
}

}  // namespace ruvo::host
