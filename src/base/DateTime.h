#pragma once

#include <compare>
#include <cstdint>

namespace ruvo {

/// A span of time in ticks of 100 ns.
struct TimeSpan {
    static constexpr int64_t ticksPerSecond = 10'000'000;

    int64_t ticks = 0;

    auto operator<=>(const TimeSpan&) const = default;
};

/// A date in ticks of 100 ns since 0001-01-01T00:00:00.
struct DateTime {
    enum class Kind { Unspecified, Utc, Local };

    /// The ticks of 1970-01-01T00:00:00 and of the latest date.
    static constexpr int64_t unixEpochTicks = 621'355'968'000'000'000;
    static constexpr int64_t maxTicks = 3'155'378'975'999'999'999;

    int64_t ticks = 0;
    Kind kind = Kind::Unspecified;

    /// The parts of the date as it stands, whatever its kind.
    struct Parts {
        int year, month, day, hour, minute, second;
    };
    Parts GetParts() const;
    static DateTime FromParts(const Parts& parts, Kind kind = Kind::Utc);

    /// The same instant in the device's time zone; a date of another kind than local counts as UTC.
    DateTime ToLocal() const;
    /// The same instant in UTC; a date of another kind than UTC counts as local.
    DateTime ToUtc() const;

    DateTime operator+(TimeSpan span) const;
    // Only the ticks count here, so dates of different kinds have to be converted first.
    TimeSpan operator-(DateTime earlier) const { return {ticks - earlier.ticks}; }
    bool operator==(const DateTime& other) const { return ticks == other.ticks; }
    auto operator<=>(const DateTime& other) const { return ticks <=> other.ticks; }
};

}  // namespace ruvo
