#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Numbers.h"

/// Spans of time to and from numbers of a unit: `FromSecond(3)`, `ToAccurateDay(span)`.
namespace ruvo::TimeSpanAccurate {

inline constexpr int64_t TicksPerWeek = 6'048'000'000'000;
/// A year has 365.25 days, a month is its twelfth.
inline constexpr int64_t TicksPerMonth = 26'298'000'000'000;
inline constexpr int64_t TicksPerYear = 315'576'000'000'000;
inline constexpr int64_t TicksPerCentury = 31'557'600'000'000'000;
/// The nanoseconds in a tick.
inline constexpr int64_t TicksPerNanoSecond = 100;

/// So many ticks make so many of the unit.
struct Unit {
    int64_t ticks;
    int64_t count = 1;
};

/// Rounds to the nearest tick, halves to the even one.
struct From : Unit {
    TimeSpan operator()(double value) const {
        return {RoundHalfEven<int64_t>(value * static_cast<double>(ticks) /
                                       static_cast<double>(count))};
    }
};

template <class Real>
struct To : Unit {
    Real operator()(TimeSpan span) const {
        return static_cast<Real>(span.ticks) / static_cast<Real>(ticks) * static_cast<Real>(count);
    }
};

inline constexpr Unit century{TicksPerCentury};
inline constexpr Unit year{TicksPerYear};
inline constexpr Unit month{TicksPerMonth};
inline constexpr Unit week{TicksPerWeek};
inline constexpr Unit day{864'000'000'000};
inline constexpr Unit hour{36'000'000'000};
inline constexpr Unit minute{600'000'000};
inline constexpr Unit second{TimeSpan::ticksPerSecond};
inline constexpr Unit millisecond{10'000};
inline constexpr Unit nanosecond{1, TicksPerNanoSecond};

inline constexpr From FromCentury{century}, FromYear{year}, FromMonth{month}, FromWeek{week},
    FromDay{day}, FromHour{hour}, FromMinute{minute}, FromSecond{second},
    FromMillisecond{millisecond}, FromNanosecond{nanosecond};

inline constexpr To<double> ToAccurateCentury{century}, ToAccurateYear{year},
    ToAccurateMonth{month}, ToAccurateWeek{week}, ToAccurateDay{day}, ToAccurateHour{hour},
    ToAccurateMinute{minute}, ToAccurateSecond{second}, ToAccurateMillisecond{millisecond},
    ToAccurateNanosecond{nanosecond};

inline constexpr To<float> ToAccurateCenturyF{century}, ToAccurateYearF{year},
    ToAccurateMonthF{month}, ToAccurateWeekF{week}, ToAccurateDayF{day}, ToAccurateHourF{hour},
    ToAccurateMinuteF{minute}, ToAccurateSecondF{second}, ToAccurateMillisecondF{millisecond},
    ToAccurateNanosecondF{nanosecond};

}  // namespace ruvo::TimeSpanAccurate
