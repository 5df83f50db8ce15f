#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <ctime>

#include "base/Services.h"
#include "core/DateTimeHelper.h"
#include "core/waiting/GeoPoint.h"
#include "core/waiting/TimeSpanAccurate.h"
#include "host/time/Clock.h"

namespace ruvo {
namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

constexpr int64_t epoch = DateTime::unixEpochTicks;

TEST(DateTimeHelper, ConvertsWithinTheSupportedRange) {
    using namespace DateTimeHelper;
    EXPECT_EQ(FromUnixTime(0).ticks, epoch);
    EXPECT_EQ(FromUnixTime(0).kind, DateTime::Kind::Utc);
    EXPECT_EQ(FromUnixTime(minUnixTime).ticks, 0);
    EXPECT_EQ(FromUnixTime(maxUnixTime).ticks, DateTime::maxTicks);
    EXPECT_EQ(FromUnixTime(double{maxUnixTime}).ticks, DateTime::maxTicks);
    EXPECT_EQ(FromUnixTime(0.00000005).ticks, epoch);
    EXPECT_EQ(FromUnixTime(0.00000015).ticks, epoch + 2);
    EXPECT_EQ(FromUnixTime(TimeSpan{-3}).ticks, epoch - 3);

    EXPECT_THAT([] { FromUnixTime(253'402'300'801); },
                ThrowsMessage<std::out_of_range>(AllOf(
                    HasSubstr("unixTime"),
                    HasSubstr("The input unix time is out of supported range (between -62135596800 "
                              "and 253402300800, provided 253402300801)."))));
    EXPECT_THROW(FromUnixTime(-62'135'596'800.5), std::out_of_range);
    EXPECT_THROW(FromUnixTime(std::nan("")), std::out_of_range);

    const DateTime beforeEpoch = {epoch - 5'000'000, DateTime::Kind::Utc};
    EXPECT_EQ(ToUnixTime(beforeEpoch), 0);
    EXPECT_EQ(ToUnixTimeFloat(beforeEpoch), -0.5);
    EXPECT_EQ(ToUnixTimeDecimal(beforeEpoch).ticks, -5'000'000);
}

TEST(DateTimeHelper, ConvertsTimeZoneOnlyForLocalDates) {
    using namespace DateTimeHelper;
    const char* zone = std::getenv("TZ");
    const std::string previousZone = zone ? zone : "";
    setenv("TZ", "EST5", 1);
    tzset();
    const DateTime noon =
        DateTime::FromCalendarFields({1970, 1, 1, 12, 0, 0}, DateTime::Kind::Unspecified);
    EXPECT_EQ(ToUnixTime(noon), 12 * 3600);
    EXPECT_EQ(ToUnixTime({noon.ticks, DateTime::Kind::Local}), 17 * 3600);
    EXPECT_EQ(FromUnixTime(17 * 3600).ToLocal(), noon);
    zone ? setenv("TZ", previousZone.c_str(), 1) : unsetenv("TZ");
    tzset();
}

TEST(DateTimeScaler, FollowsTheHostClock) {
    Services services;
    auto& clock = Service<host::Clock>();
    clock.SetUtcNow(DateTimeHelper::FromUnixTime(1000));
    clock.Advance(2.5);
    EXPECT_EQ(DateTimeHelper::ToUnixTimeFloat(DateTimeScaler::dateTime()), 1002.5);
}

TEST(TimeSpanAccurate, ConvertsUnitsAndRoundsHalfToEven) {
    using namespace TimeSpanAccurate;
    EXPECT_EQ(FromSecond(3).ticks, 30'000'000);
    EXPECT_EQ(FromMillisecond(0.00005).ticks, 0);
    EXPECT_EQ(FromNanosecond(250).ticks, 2);
    EXPECT_EQ(FromNanosecond(350).ticks, 4);
    EXPECT_EQ(FromCentury(1), FromYear(100));
    EXPECT_EQ(FromYear(1), FromMonth(12));
    EXPECT_EQ(ToAccurateNanosecond({3}), 300);
    EXPECT_EQ(ToAccurateDay(FromHour(36)), 1.5);
    EXPECT_EQ(ToAccurateYear(FromDay(365.25)), 1);
    EXPECT_EQ(ToAccurateWeekF(FromDay(3.5)), 0.5f);
}

TEST(GeoPoint, NormalisesAngles) {
    EXPECT_EQ(GeoPoint(10, 100), GeoPoint(-170, 80));
    EXPECT_EQ(GeoPoint(10, -100), GeoPoint(-170, -80));
    EXPECT_EQ(GeoPoint(190, 0).Longitude(), -170);
    EXPECT_EQ(GeoPoint(-180, 0).Longitude(), 180);
    EXPECT_EQ(GeoPoint(170, 10) + GeoPoint(20, 90), GeoPoint(10, 80));
    for (double angle : {180., -180., 900.}) EXPECT_EQ(GeoPoint::NormalizeAngle(angle), 180);
    EXPECT_EQ(GeoPoint::NormalizeAngle(0), 0);
}

TEST(GeoPoint, DistancesFollowGreatCircles) {
    const GeoPoint quarterTurn = GeoPoint::Zero.GetDestination(M_PI / 2, M_PI / 2, 1);
    EXPECT_NEAR(quarterTurn.Longitude(), 90, 1e-9);
    EXPECT_NEAR(quarterTurn.Latitude(), 0, 1e-9);
    const GeoPoint from(2.35, 48.86), to(-73.97, 40.78);
    EXPECT_NEAR(GeoPoint::Distance(from, to, 6371), 5832, 10);
    const double bearing = from.GetBearingTo(to) * M_PI / 180;
    const GeoPoint destination = from.GetDestination(GeoPoint::Distance(from, to, 1), bearing, 1);
    EXPECT_NEAR(destination.Longitude(), to.Longitude(), 1e-9);
    EXPECT_NEAR(destination.Latitude(), to.Latitude(), 1e-9);
    // At these points, rounding errors could exceed the domain of `asin`.
    for (int latitude = -90; latitude <= 90; ++latitude) {
        const GeoPoint position(10, latitude);
        EXPECT_NEAR(GeoPoint::Distance(position, GeoPoint(190, -latitude), 1), M_PI, 1e-7);
        const GeoPoint pole = position.GetDestination((90 - latitude) * M_PI / 180, 0, 1);
        EXPECT_NEAR(pole.Latitude(), 90, 1e-5);
    }
    EXPECT_EQ(GeoPoint(-33.5, 12.25).ToString(), "{12° 15' 0\" N, -34° 30' 0\" W}");
}

}  // namespace
}  // namespace ruvo
