#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "base/DateTime.h"

namespace ruvo {

/// An unsigned 24-bit integer. Larger values are truncated to their low 24 bits.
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

/// The ID of a BSON document: a timestamp, a machine hash, a process ID and a counter.
struct ObjectId {
    /// In Unix seconds.
    int32_t ep = 0;
    UInt24 mi;
    int16_t pi = 0;
    UInt24 cn;

    /// Returns a new ID. Thread-safe.
    static ObjectId Generate();

    using Bytes = std::array<uint8_t, 12>;
    Bytes Serialize() const;
    /// Reads the first twelve bytes. Throws `MalformedDataError` if there are fewer.
    static ObjectId Deserialize(std::span<const uint8_t> bytes);

    /// Returns 24 upper-case hexadecimal digits.
    std::string ToString() const;
    /// Parses 24 hexadecimal digits of either case, and ignores any text after them. Throws
    /// `std::invalid_argument` for anything else.
    static ObjectId FromHexString(std::string_view hexString);

    DateTime EpochDate() const;
    int32_t GetHashCode() const;
    bool operator==(const ObjectId&) const = default;
};

}  // namespace ruvo
