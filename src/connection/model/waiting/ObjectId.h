#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "base/DateTime.h"

namespace ruvo {

/// A whole number without a sign in three bytes. Of larger numbers the low 24 bits are kept.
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

/// The id of a BSON document: a time, a machine, a process and a counter.
struct ObjectId {
    /// In Unix seconds.
    int32_t ep = 0;
    UInt24 mi;
    int16_t pi = 0;
    UInt24 cn;

    /// A new one, from any thread.
    static ObjectId Generate();

    using Bytes = std::array<uint8_t, 12>;
    Bytes Serialize() const;
    /// From the first twelve bytes. Fails with MalformedData when there are fewer.
    static ObjectId Deserialize(std::span<const uint8_t> bytes);

    /// 24 upper-case digits.
    std::string ToString() const;
    /// The reverse, in either case. Fails with std::invalid_argument for anything else; what stands
    /// behind the digits is ignored.
    static ObjectId FromHexString(std::string_view hexString);

    DateTime EpochDate() const;
    int32_t GetHashCode() const;
    bool operator==(const ObjectId&) const = default;
};

}  // namespace ruvo
