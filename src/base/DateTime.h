#pragma once

#include <compare>
#include <cstdint>

namespace ruvo {

/// A duration in 100 ns ticks.
struct TimeSpan {
    static constexpr int64_t ticksPerSecond = 10'000'000;

    int64_t ticks = 0;

    auto operator<=>(const TimeSpan&) const = default;
};

/// A date and time in 100 ns ticks since 0001-01-01T00:00:00.
struct DateTime {
    enum class Kind { Unspecified, Utc, Local };

    /// The Unix epoch (1970-01-01T00:00:00) in ticks.
    static constexpr int64_t unixEpochTicks = 621'355'968'000'000'000;
    /// The latest representable time in ticks.
    static constexpr int64_t maxTicks = 3'155'378'975'999'999'999;

    int64_t ticks = 0;
    Kind kind = Kind::Unspecified;

    /// The calendar fields of a `DateTime`, in its own time zone.
    struct CalendarFields {
        int year, month, day, hour, minute, second;
    };
    CalendarFields GetCalendarFields() const;
    static DateTime FromCalendarFields(const CalendarFields& calendarFields, Kind kind = Kind::Utc);

    /// Converts to the device's time zone. `Unspecified` times are assumed to be UTC.
    DateTime ToLocal() const;
    /// Converts to UTC. `Unspecified` times are assumed to be local.
    DateTime ToUtc() const;

    DateTime operator+(TimeSpan duration) const;
    // These operators ignore `kind`, so both times must be of the same kind.
    TimeSpan operator-(DateTime earlier) const { return {ticks - earlier.ticks}; }
    bool operator==(const DateTime& other) const { return ticks == other.ticks; }
    auto operator<=>(const DateTime& other) const { return ticks <=> other.ticks; }
};

}  // namespace ruvo
