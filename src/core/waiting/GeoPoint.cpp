#include "core/waiting/GeoPoint.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>

#include "base/Text.h"

namespace ruvo {

namespace {

constexpr double radiansPerDegree = std::numbers::pi / 180;

double Square(double value) {
    return value * value;
}

}  // namespace

GeoPoint::GeoPoint(double longitude, double latitude) : longitude(longitude) {
    if (!SetNormalizedLatitude(latitude)) SetLongitude(longitude);
}

bool GeoPoint::SetNormalizedLatitude(double value) {
    latitude = NormalizeAngle(value);
    if (std::abs(latitude) <= 90) return false;
    latitude = std::copysign(180, latitude) - latitude;
    SetLongitude(longitude + 180);
    return true;
}

GeoPoint GeoPoint::GetDestination(double distance, double bearing, double radius) const {
    const double angle = distance / radius;
    const double from = latitude * radiansPerDegree;
    // Clamped because rounding errors near the poles may exceed the domain of `asin`.
    const double to = std::asin(std::clamp(
        std::sin(from) * std::cos(angle) + std::cos(from) * std::sin(angle) * std::cos(bearing),
        -1.0, 1.0));
    const double longitudeDelta = std::atan2(std::sin(bearing) * std::sin(angle) * std::cos(from),
                                             std::cos(angle) - std::sin(from) * std::sin(to));
    return {longitude + longitudeDelta / radiansPerDegree, to / radiansPerDegree};
}

double GeoPoint::GetBearingTo(const GeoPoint& toCoord) const {
    const double from = latitude * radiansPerDegree;
    const double to = toCoord.latitude * radiansPerDegree;
    const double longitudeDelta = (toCoord.longitude - longitude) * radiansPerDegree;
    return std::atan2(std::sin(longitudeDelta) * std::cos(to),
                      std::cos(from) * std::sin(to) -
                          std::sin(from) * std::cos(to) * std::cos(longitudeDelta)) /
           radiansPerDegree;
}

double GeoPoint::Distance(const GeoPoint& coord1, const GeoPoint& coord2, double radius) {
    const double from = coord1.latitude * radiansPerDegree;
    const double to = coord2.latitude * radiansPerDegree;
    const double longitudeDelta = (coord2.longitude - coord1.longitude) * radiansPerDegree;
    const double a = Square(std::sin((to - from) / 2)) +
                     std::cos(from) * std::cos(to) * Square(std::sin(longitudeDelta / 2));
    // For antipodal points, rounding errors may make `a` greater than 1.
    return 2 * radius * std::atan2(std::sqrt(a), std::sqrt(std::max(1 - a, 0.0)));
}

double GeoPoint::NormalizeAngle(double angle) {
    angle = std::fmod(angle, 360);
    if (angle <= 0) angle += 360;
    return angle > 180 ? angle - 360 : angle;
}

std::string GeoPoint::DegToDMS(double deg) {
    double degrees = std::floor(deg);
    double minutes = std::floor((deg - degrees) * 60);
    double seconds = ((deg - degrees) * 60 - minutes) * 60;
    if (seconds >= 60) {
        minutes += 1;
        seconds -= 60;
    }
    if (minutes >= 60) {
        degrees += 1;
        minutes -= 60;
    }
    return Format("{0}° {1}' {2:0.##}\"", degrees, minutes, seconds);
}

std::string GeoPoint::ToString() const {
    return Format("{{{0} {1}, {2} {3}}}", DegToDMS(latitude), latitude > 0 ? "N" : "S",
                  DegToDMS(longitude), longitude > 0 ? "E" : "W");
}

int32_t GeoPoint::GetHashCode() const {
    const std::hash<double> hash;
    return static_cast<int32_t>(8993 + 23 * hash(longitude) + hash(latitude));
}

GeoPoint GeoPoint::operator+(const GeoPoint& other) const {
    return {longitude + other.longitude, latitude + other.latitude};
}

GeoPoint GeoPoint::operator-(const GeoPoint& other) const {
    return {longitude - other.longitude, latitude - other.latitude};
}

}  // namespace ruvo
