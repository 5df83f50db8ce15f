#include "connection/model/waiting/ObjectId.h"

#include <atomic>
#include <charconv>
#include <cstdio>
#include <random>
#include <stdexcept>

#include "base/Errors.h"
#include "base/Services.h"
#include "core/DateTimeHelper.h"
#include "host/device/Machine.h"

namespace ruvo {

namespace {

/// The machine hash, process ID and counter from which new IDs are generated.
struct ObjectIdSource {
    UInt24 machineHash = [] {
        const auto m = host::MacAddress();
        return UInt24((m[0] ^ m[1]) << 16 | (m[2] ^ m[3]) << 8 | (m[4] ^ m[5]));
    }();
    int16_t processId = static_cast<int16_t>(host::ProcessId() >> 16 ^ host::ProcessId());
    std::atomic<uint32_t> counter = std::random_device{}();
};

}  // namespace

ObjectId ObjectId::Generate() {
    auto& source = Service<ObjectIdSource>();
    const int64_t now = DateTimeHelper::UnixNow();
    return {static_cast<int32_t>(now), source.machineHash, source.processId,
            UInt24(++source.counter)};
}

ObjectId::Bytes ObjectId::Serialize() const {
    Bytes bytes{};
    std::size_t index = 0;
    const auto add = [&](int32_t value, int width) {
        for (int i = 0; i < width; ++i) bytes[index++] = static_cast<uint8_t>(value >> 8 * i);
    };
    add(ep, 4);
    add(mi.Value(), 3);
    add(pi, 2);
    add(cn.Value(), 3);
    return bytes;
}

ObjectId ObjectId::Deserialize(std::span<const uint8_t> bytes) {
    if (bytes.size() < Bytes().size()) throw MalformedDataError("The object ID is too short");
    std::size_t index = 0;
    const auto take = [&](int width) {
        uint32_t value = 0;
        for (int i = 0; i < width; ++i) value |= uint32_t{bytes[index++]} << 8 * i;
        return value;
    };
    ObjectId id;
    id.ep = static_cast<int32_t>(take(4));
    id.mi = UInt24(take(3));
    id.pi = static_cast<int16_t>(take(2));
    id.cn = UInt24(take(3));
    return id;
}

std::string ObjectId::ToString() const {
    std::array<char, 25> text{};
    std::snprintf(text.data(), text.size(), "%08X%06X%04X%06X", static_cast<uint32_t>(ep),
                  static_cast<uint32_t>(mi.Value()), static_cast<uint32_t>(uint16_t(pi)),
                  static_cast<uint32_t>(cn.Value()));
    return text.data();
}

ObjectId ObjectId::FromHexString(std::string_view hexString) {
    const auto read = [&](std::size_t from, std::size_t digits) {
        if (hexString.size() < 24) throw std::invalid_argument("Input format invalid");
        const char* const end = hexString.data() + from + digits;
        uint32_t value = 0;
        const auto result = std::from_chars(hexString.data() + from, end, value, 16);
        if (result.ptr != end) throw std::invalid_argument("Input format invalid");
        return value;
    };
    return {static_cast<int32_t>(read(0, 8)), UInt24(read(8, 6)), static_cast<int16_t>(read(14, 4)),
            UInt24(read(18, 6))};
}

DateTime ObjectId::EpochDate() const {
    return DateTimeHelper::FromUnixTime(int64_t{ep});
}

int32_t ObjectId::GetHashCode() const {
    uint32_t hash = 23;
    for (const int32_t part : {ep, mi.Value(), int32_t{pi}, cn.Value()}) {
        hash = hash * 17 + static_cast<uint32_t>(part);
    }
    return static_cast<int32_t>(hash);
}

}  // namespace ruvo
