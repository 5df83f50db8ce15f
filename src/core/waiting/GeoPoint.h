#pragma once

#include <cstdint>
#include <string>

namespace ruvo {

/// Geographic coordinates in degrees. Longitudes are normalised to (-180, 180] and latitudes to
/// [-90, 90]. A latitude beyond a pole continues on the opposite meridian.
class GeoPoint {
public:
    GeoPoint() = default;
    GeoPoint(double longitude, double latitude);

    static const GeoPoint Zero;

    double Longitude() const { return longitude; }
    double Latitude() const { return latitude; }
    void SetLongitude(double value) { longitude = NormalizeAngle(value); }
    void SetLatitude(double value) { SetNormalizedLatitude(value); }

    /// Returns the destination after travelling `distance` from this point along a great circle.
    /// `bearing` is the initial bearing in radians, and `radius` is the radius of the globe.
    GeoPoint GetDestination(double distance, double bearing, double radius) const;
    /// Returns the initial bearing towards `toCoord`, in degrees.
    double GetBearingTo(const GeoPoint& toCoord) const;
    static double Distance(const GeoPoint& coord1, const GeoPoint& coord2, double radius);

    /// Normalises an angle in degrees to the range (-180, 180].
    static double NormalizeAngle(double angle);
    /// Formats an angle as degrees, minutes and seconds.
    static std::string DegToDMS(double deg);
    std::string ToString() const;
    int32_t GetHashCode() const;

    bool operator==(const GeoPoint&) const = default;
    GeoPoint operator+(const GeoPoint& other) const;
    GeoPoint operator-(const GeoPoint& other) const;
    GeoPoint operator-() const { return {-longitude, -latitude}; }
    GeoPoint operator+() const { return *this; }

private:
    /// Sets and normalises the latitude. If `value` is beyond a pole, moves the point to the
    /// opposite meridian and returns true.
    bool SetNormalizedLatitude(double value);

    double longitude = 0;
    double latitude = 0;
};

inline constexpr GeoPoint GeoPoint::Zero;

}  // namespace ruvo
