#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Numbers.h"

/// Functions for converting between numbers and time spans, e.g. `FromSecond(3)` and
/// `ToAccurateDay(span)`.
namespace ruvo::TimeSpanAccurate {

inline constexpr int64_t TicksPerWeek = 6'048'000'000'000;
/// The number of ticks in an average month (a twelfth of 365.25 days).
inline constexpr int64_t TicksPerMonth = 26'298'000'000'000;
inline constexpr int64_t TicksPerYear = 315'576'000'000'000;
inline constexpr int64_t TicksPerCentury = 31'557'600'000'000'000;
/// The number of nanoseconds per tick (not ticks per nanosecond, despite the name).
inline constexpr int64_t TicksPerNanoSecond = 100;

/// A unit of time that lasts `ticks / count` ticks.
struct Unit {
    int64_t ticks;
    int64_t count = 1;
};

/// Converts a number of units to a time span, rounded to the nearest tick (ties to even).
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
