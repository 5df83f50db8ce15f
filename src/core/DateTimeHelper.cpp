#include "core/DateTimeHelper.h"

#include "base/Numbers.h"
#include "base/Services.h"
#include "core/Arguments.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

DateTime FromTicks(int64_t ticks) {
    return DateTime{DateTime::unixEpochTicks, DateTime::Kind::Utc} + TimeSpan{ticks};
}

template <class Time>
void CheckRange(Time unixTime, Time min, Time max, const FormatArgument& provided) {
    // Also rejects NaN, for which both comparisons are false.
    if (unixTime >= min && unixTime <= max) return;
    throw OutOfRange(
        "unixTime", provided,
        Format("The input unix time is out of supported range (between {0} and {1}, provided {2}).",
               DateTimeHelper::minUnixTime, DateTimeHelper::maxUnixTime, provided.Show()));
}

}  // namespace

TimeSpan DateTimeHelper::ToUnixTimeDecimal(DateTime date) {
    const DateTime utc = date.kind == DateTime::Kind::Local ? date.ToUtc() : date;
    return {utc.ticks - DateTime::unixEpochTicks};
}

int64_t DateTimeHelper::ToUnixTime(DateTime date) {
    return ToUnixTimeDecimal(date).ticks / TimeSpan::ticksPerSecond;
}

int64_t DateTimeHelper::UnixNow() {
    return ToUnixTime(Service<host::Clock>().UtcNow());
}

double DateTimeHelper::ToUnixTimeFloat(DateTime date) {
    return static_cast<double>(ToUnixTimeDecimal(date).ticks) / TimeSpan::ticksPerSecond;
}

DateTime DateTimeHelper::FromUnixTime(int64_t unixTime) {
    CheckRange(unixTime, minUnixTime, maxUnixTime, unixTime);
    return FromTicks(unixTime * TimeSpan::ticksPerSecond);
}

DateTime DateTimeHelper::FromUnixTime(double unixTime) {
    CheckRange<double>(unixTime, minUnixTime, maxUnixTime, unixTime);
    return FromTicks(RoundHalfEven<int64_t>(unixTime * TimeSpan::ticksPerSecond));
}

DateTime DateTimeHelper::FromUnixTime(TimeSpan unixTime) {
    CheckRange(unixTime.ticks, minUnixTime * TimeSpan::ticksPerSecond,
               maxUnixTime * TimeSpan::ticksPerSecond,
               static_cast<double>(unixTime.ticks) / TimeSpan::ticksPerSecond);
    return FromTicks(unixTime.ticks);
}

DateTime DateTimeScaler::dateTime() {
    return Service<host::Clock>().UtcNow();
}

}  // namespace ruvo
