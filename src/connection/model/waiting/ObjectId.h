#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "base/DateTime.h"

namespace ruvo {

/// An unsigned 24-bit integer. Larger values are truncated to their lowest 24 bits.
class UInt24 {
public:
    static constexpr int32_t minValue = 0, maxValue = 0xFFFFFF;

    constexpr UInt24() = default;
    constexpr explicit UInt24(int64_t value) : value(static_cast<int32_t>(value & maxValue)) {}

    constexpr int32_t Value() const { return value; }
    constexpr auto operator<=>(const UInt24&) const = default;

private:
    int32_t value = 0;
};

/// A BSON object ID, consisting of a timestamp, a machine hash, a process ID and a counter.
struct ObjectId {
    /// The creation time, as a Unix timestamp in seconds.
    int32_t ep = 0;
    UInt24 mi;
    int16_t pi = 0;
    UInt24 cn;

    /// Generates a new ID. Thread-safe.
    static ObjectId Generate();

    using Bytes = std::array<uint8_t, 12>;
    Bytes Serialize() const;
    /// Reads an ID from the first 12 bytes of `bytes`. Throws `MalformedDataError` if `bytes` is
    /// shorter.
    static ObjectId Deserialize(std::span<const uint8_t> bytes);

    /// Returns the ID as 24 uppercase hexadecimal digits.
    std::string ToString() const;
    /// Parses an ID from 24 hexadecimal digits (case-insensitive), ignoring any trailing text.
    /// Throws `std::invalid_argument` if digits are missing or invalid.
    static ObjectId FromHexString(std::string_view hexString);

    DateTime EpochDate() const;
    int32_t GetHashCode() const;
    bool operator==(const ObjectId&) const = default;
};

}  // namespace ruvo
