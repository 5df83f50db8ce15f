#include "base/DateTime.h"

#include <algorithm>
#include <chrono>
#include <ctime>

namespace ruvo {

namespace {

constexpr int64_t ticksPerDay = 864'000'000'000;

DateTime ClampedDateTime(int64_t ticks, DateTime::Kind kind) {
    return {std::clamp<int64_t>(ticks, 0, DateTime::maxTicks), kind};
}

/// Returns the device's UTC offset at a UTC time, in ticks.
int64_t GetUtcOffset(int64_t utcTicks) {
    const auto seconds =
        static_cast<std::time_t>((utcTicks - DateTime::unixEpochTicks) / TimeSpan::ticksPerSecond);
    std::tm local{};
    return localtime_r(&seconds, &local) ? local.tm_gmtoff * TimeSpan::ticksPerSecond : 0;
}

}  // namespace

DateTime::CalendarFields DateTime::GetCalendarFields() const {
    using namespace std::chrono;
    const int64_t days = ticks / ticksPerDay - unixEpochTicks / ticksPerDay;
    const year_month_day date{sys_days(std::chrono::days(days))};
    const auto seconds = static_cast<int>(ticks % ticksPerDay / TimeSpan::ticksPerSecond);
    return {static_cast<int>(date.year()),
            static_cast<int>(static_cast<unsigned>(date.month())),
            static_cast<int>(static_cast<unsigned>(date.day())),
            seconds / 3600,
            seconds / 60 % 60,
            seconds % 60};
}

DateTime DateTime::FromCalendarFields(const CalendarFields& calendarFields, Kind kind) {
    using namespace std::chrono;
    const sys_days day = year(calendarFields.year) /
                         month(static_cast<unsigned>(calendarFields.month)) /
                         std::chrono::day(static_cast<unsigned>(calendarFields.day));
    const int64_t seconds =
        calendarFields.hour * 3600LL + calendarFields.minute * 60LL + calendarFields.second;
    return ClampedDateTime(unixEpochTicks + day.time_since_epoch().count() * ticksPerDay +
                               seconds * TimeSpan::ticksPerSecond,
                           kind);
}

DateTime DateTime::ToLocal() const {
    if (kind == Kind::Local) return *this;
    return ClampedDateTime(ticks + GetUtcOffset(ticks), Kind::Local);
}

DateTime DateTime::ToUtc() const {
    if (kind == Kind::Utc) return *this;
    // Near a daylight saving transition, the first offset may be wrong, so it is looked up again
    // for the estimated UTC time.
    const int64_t guess = ticks - GetUtcOffset(ticks);
    return ClampedDateTime(ticks - GetUtcOffset(guess), Kind::Utc);
}

DateTime DateTime::operator+(TimeSpan duration) const {
    int64_t sum = 0;
    if (__builtin_add_overflow(ticks, duration.ticks, &sum))
        sum = duration.ticks < 0 ? 0 : maxTicks;
    return ClampedDateTime(sum, kind);
}

}  // namespace ruvo
