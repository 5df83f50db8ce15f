#pragma once

#include <cstdint>
#include <string>

namespace ruvo {

/// A place on a globe, in degrees: longitude above -180 up to 180, latitude from -90 to 90. Other
/// angles are brought into these ranges; a latitude may lead across a pole.
class GeoPoint {
public:
    GeoPoint() = default;
    GeoPoint(double longitude, double latitude);

    static const GeoPoint Zero;

    double Longitude() const { return longitude; }
    double Latitude() const { return latitude; }
    void SetLongitude(double value) { longitude = NormalizeAngle(value); }
    void SetLatitude(double value) { PlaceLatitude(value); }

    /// The place reached over a great circle. `bearing` is in radians.
    GeoPoint GetOffset(double distance, double bearing, double radius) const;
    /// The direction in which to start towards `toCoord`, in degrees.
    double GetBearingTo(const GeoPoint& toCoord) const;
    static double Distance(const GeoPoint& coord1, const GeoPoint& coord2, double radius);

    /// The same angle above -180 up to 180 degrees.
    static double NormalizeAngle(double angle);
    /// Degrees, minutes and seconds.
    static std::string DegToDMS(double deg);
    std::string ToString() const;
    int32_t GetHashCode() const;

    bool operator==(const GeoPoint&) const = default;
    GeoPoint operator+(const GeoPoint& other) const;
    GeoPoint operator-(const GeoPoint& other) const;
    GeoPoint operator-() const { return {-longitude, -latitude}; }
    GeoPoint operator+() const { return *this; }

private:
    /// Tells whether the latitude led across a pole.
    bool PlaceLatitude(double value);

    double longitude = 0;
    double latitude = 0;
};

inline constexpr GeoPoint GeoPoint::Zero;

}  // namespace ruvo
