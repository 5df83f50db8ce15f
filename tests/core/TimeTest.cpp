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

TEST(DateTimeHelper, UnixTimeStartsAtEpoch) {
    using namespace DateTimeHelper;
    EXPECT_EQ(FromUnixTime(0).ticks, epoch);
    EXPECT_EQ(FromUnixTime(0).kind, DateTime::Kind::Utc);
    EXPECT_EQ(FromUnixTime(TimeSpan{-3}).ticks, epoch - 3);
}

TEST(DateTimeHelper, HalfTicksAreRoundedToEvenTicks) {
    using namespace DateTimeHelper;
    constexpr double tick = 1e-7;
    EXPECT_EQ(FromUnixTime(0.5 * tick).ticks, epoch);
    EXPECT_EQ(FromUnixTime(1.5 * tick).ticks, epoch + 2);
}

TEST(DateTimeHelper, AcceptsFirstAndLastDate) {
    using namespace DateTimeHelper;
    EXPECT_EQ(FromUnixTime(minUnixTime).ticks, 0);
    EXPECT_EQ(FromUnixTime(maxUnixTime).ticks, DateTime::maxTicks);
    EXPECT_EQ(FromUnixTime(double{maxUnixTime}).ticks, DateTime::maxTicks);
}

TEST(DateTimeHelper, RejectsUnixTimeOutOfRange) {
    using namespace DateTimeHelper;
    EXPECT_THROW(FromUnixTime(maxUnixTime + 1), std::out_of_range);
    EXPECT_THROW(FromUnixTime(minUnixTime - 0.5), std::out_of_range);
    EXPECT_THROW(FromUnixTime(std::nan("")), std::out_of_range);
}

TEST(DateTimeHelper, ErrorStatesRangeOfUnixTime) {
    using namespace DateTimeHelper;
    EXPECT_THAT([] { FromUnixTime(maxUnixTime + 1); },
                ThrowsMessage<std::out_of_range>(AllOf(
                    HasSubstr("unixTime"),
                    HasSubstr("The input unix time is out of supported range (between -62135596800 "
                              "and 253402300800, provided 253402300801)."))));
}

TEST(DateTimeHelper, ConvertsToUnixTime) {
    using namespace DateTimeHelper;
    constexpr int64_t halfSecond = TimeSpan::ticksPerSecond / 2;
    const DateTime date = {epoch - halfSecond, DateTime::Kind::Utc};
    EXPECT_EQ(ToUnixTimeFloat(date), -0.5);
    EXPECT_EQ(ToUnixTimeDecimal(date).ticks, -halfSecond);
    EXPECT_EQ(ToUnixTime(date), 0) << "rounded towards zero";
}

/// Changes the system's time zone during its lifetime.
class SystemTimeZone {
public:
    explicit SystemTimeZone(const char* zone) {
        if (const char* const current = std::getenv("TZ")) previousZone = current;
        setenv("TZ", zone, 1);
        tzset();
    }
    ~SystemTimeZone() {
        previousZone ? setenv("TZ", previousZone->c_str(), 1) : unsetenv("TZ");
        tzset();
    }

private:
    std::optional<std::string> previousZone;
};

TEST(DateTimeHelper, ConvertsTimeZoneOnlyForLocalDates) {
    using namespace DateTimeHelper;
    const SystemTimeZone fiveHoursBehindUtc("EST5");
    constexpr int64_t hour = 3600;
    const DateTime noon =
        DateTime::FromCalendarFields({1970, 1, 1, 12, 0, 0}, DateTime::Kind::Unspecified);
    EXPECT_EQ(ToUnixTime(noon), 12 * hour);
    EXPECT_EQ(ToUnixTime({noon.ticks, DateTime::Kind::Local}), (12 + 5) * hour);
    EXPECT_EQ(FromUnixTime((12 + 5) * hour).ToLocal(), noon);
}

TEST(DateTimeScaler, FollowsTheHostClock) {
    Services services;
    auto& clock = Service<host::Clock>();
    clock.SetUtcNow(DateTimeHelper::FromUnixTime(1000));
    clock.Advance(2.5);
    EXPECT_EQ(DateTimeHelper::ToUnixTimeFloat(DateTimeScaler::dateTime()), 1002.5);
}

TEST(TimeSpanAccurate, ConvertsNumbersToTimeSpans) {
    using namespace TimeSpanAccurate;
    EXPECT_EQ(FromSecond(3).ticks, 30'000'000);
    EXPECT_EQ(FromCentury(1), FromYear(100));
    EXPECT_EQ(FromYear(1), FromMonth(12));
}

TEST(TimeSpanAccurate, ConvertsTimeSpansToNumbers) {
    using namespace TimeSpanAccurate;
    constexpr TimeSpan tick{1};
    EXPECT_EQ(ToAccurateNanosecond(tick), 100);
    EXPECT_EQ(ToAccurateDay(FromHour(36)), 1.5);
    EXPECT_EQ(ToAccurateYear(FromDay(365.25)), 1);
    EXPECT_EQ(ToAccurateWeekF(FromDay(3.5)), 0.5f);
}

TEST(TimeSpanAccurate, RoundsHalfTicksToEven) {
    using namespace TimeSpanAccurate;
    // A tick lasts 100 ns.
    EXPECT_EQ(FromMillisecond(0.00005).ticks, 0);
    EXPECT_EQ(FromNanosecond(250).ticks, 2);
    EXPECT_EQ(FromNanosecond(350).ticks, 4);
}

TEST(GeoPoint, NormalisesLongitude) {
    EXPECT_EQ(GeoPoint(190, 0).Longitude(), -170);
    EXPECT_EQ(GeoPoint(-180, 0).Longitude(), 180);
}

TEST(GeoPoint, NormalisesAngles) {
    EXPECT_EQ(GeoPoint::NormalizeAngle(0), 0);
    EXPECT_EQ(GeoPoint::NormalizeAngle(180), 180);
    EXPECT_EQ(GeoPoint::NormalizeAngle(-180), 180);
    EXPECT_EQ(GeoPoint::NormalizeAngle(180 + 2 * 360), 180);
}

TEST(GeoPoint, ContinuesBeyondPoleOnOppositeMeridian) {
    EXPECT_EQ(GeoPoint(10, 100), GeoPoint(-170, 80));
    EXPECT_EQ(GeoPoint(10, -100), GeoPoint(-170, -80));
    EXPECT_EQ(GeoPoint(170, 10) + GeoPoint(20, 90), GeoPoint(10, 80));
}

constexpr double radiansPerDegree = M_PI / 180;

TEST(GeoPoint, QuarterTurnAlongEquatorEndsAtLongitude90) {
    constexpr double radius = 1;
    constexpr double quarterTurn = M_PI / 2;
    constexpr double east = 90 * radiansPerDegree;
    const GeoPoint destination = GeoPoint::Zero.GetDestination(quarterTurn, east, radius);
    EXPECT_NEAR(destination.Longitude(), 90, 1e-9);
    EXPECT_NEAR(destination.Latitude(), 0, 1e-9);
}

struct GeoRoute : testing::Test {
    static constexpr double earthRadius = 6371;
    const GeoPoint paris{2.35, 48.86};
    const GeoPoint newYork{-73.97, 40.78};
    const double distance = GeoPoint::Distance(paris, newYork, earthRadius);
};

TEST_F(GeoRoute, DistanceIsMeasuredAlongGlobe) {
    EXPECT_NEAR(distance, 5832, 10);
}

TEST_F(GeoRoute, BearingLeadsToDestination) {
    const double bearing = paris.GetBearingTo(newYork) * radiansPerDegree;
    const GeoPoint destination = paris.GetDestination(distance, bearing, earthRadius);
    EXPECT_NEAR(destination.Longitude(), newYork.Longitude(), 1e-9);
    EXPECT_NEAR(destination.Latitude(), newYork.Latitude(), 1e-9);
}

TEST(GeoPoint, DistanceToAntipodeIsHalfTurn) {
    // Rounding errors could exceed the domain of `sqrt`.
    constexpr double radius = 1;
    for (int latitude = -90; latitude <= 90; ++latitude) {
        const double distance =
            GeoPoint::Distance(GeoPoint(10, latitude), GeoPoint(190, -latitude), radius);
        EXPECT_NEAR(distance, M_PI, 1e-7) << "latitude " << latitude;
    }
}

TEST(GeoPoint, NorthPoleCanBeReachedFromAnyLatitude) {
    // Rounding errors could exceed the domain of `asin`.
    constexpr double radius = 1;
    constexpr double north = 0;
    for (int latitude = -90; latitude <= 90; ++latitude) {
        const double distanceToPole = (90 - latitude) * radiansPerDegree;
        const GeoPoint pole = GeoPoint(10, latitude).GetDestination(distanceToPole, north, radius);
        EXPECT_NEAR(pole.Latitude(), 90, 1e-5) << "latitude " << latitude;
    }
}

TEST(GeoPoint, IsFormattedInDegreesMinutesAndSeconds) {
    EXPECT_EQ(GeoPoint(-33.5, 12.25).ToString(), "{12° 15' 0\" N, -34° 30' 0\" W}")
        << "minutes and seconds are never negative";
}

}  // namespace
}  // namespace ruvo
