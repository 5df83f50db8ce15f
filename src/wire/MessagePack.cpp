#include "wire/MessagePack.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <string>

#include "base/Errors.h"
#include "base/Text.h"

namespace ruvo {

namespace {

constexpr std::string_view FormatName(uint8_t code) {
    constexpr std::string_view names[] = {
        "nil",      "never used", "false",    "true",      "bin 8",    "bin 16", "bin 32",
        "ext 8",    "ext 16",     "ext 32",   "float 32",  "float 64", "uint 8", "uint 16",
        "uint 32",  "uint 64",    "int 8",    "int 16",    "int 32",   "int 64", "fixext 1",
        "fixext 2", "fixext 4",   "fixext 8", "fixext 16", "str 8",    "str 16", "str 32",
        "array 16", "array 32",   "map 16",   "map 32"};
    if (code < 0x80) return "positive fixint";
    if (code < 0x90) return "fixmap";
    if (code < 0xA0) return "fixarray";
    if (code < 0xC0) return "fixstr";
    return code < 0xE0 ? names[code - 0xC0] : "negative fixint";
}

}  // namespace

void PackWriter::Grow(std::size_t size) {
    const std::size_t newCapacity = std::max({capacity * 2, usedSize + size, std::size_t{1024}});
    auto newBuffer = std::make_unique_for_overwrite<uint8_t[]>(newCapacity);
    std::copy_n(buffer.get(), usedSize, newBuffer.get());
    buffer = std::move(newBuffer);
    capacity = newCapacity;
}

/// Writes `code`, then the lowest `size` bytes of `number` in big-endian order.
void PackWriter::WriteNumber(uint8_t code, uint64_t number, int size) {
    uint8_t* to = Reserve(9);
    *to = code;
    for (int i = size; i > 0; --i, number >>= 8) to[i] = static_cast<uint8_t>(number);
    usedSize += 1 + static_cast<std::size_t>(size);
}

void PackWriter::WriteLongInt(int64_t value) {
    const auto bits = static_cast<uint64_t>(value);
    if (value >= 0) {
        if (value <= 0xFF) return WriteNumber(0xCC, bits, 1);
        if (value <= 0xFFFF) return WriteNumber(0xCD, bits, 2);
        if (value <= 0xFFFFFFFF) return WriteNumber(0xCE, bits, 4);
        return WriteNumber(0xCF, bits, 8);
    }
    if (value >= std::numeric_limits<int8_t>::min()) return WriteNumber(0xD0, bits, 1);
    if (value >= std::numeric_limits<int16_t>::min()) return WriteNumber(0xD1, bits, 2);
    if (value >= std::numeric_limits<int32_t>::min()) return WriteNumber(0xD2, bits, 4);
    WriteNumber(0xD3, bits, 8);
}

void PackWriter::Single(float value) {
    WriteNumber(0xCA, std::bit_cast<uint32_t>(value), 4);
}

void PackWriter::Text(std::string_view text) {
    const std::size_t size = text.size();
    if (size < 32) {
        WriteByte(static_cast<uint8_t>(0xA0 + size));
    } else if (size <= 0xFF) {
        WriteNumber(0xD9, size, 1);
    } else if (size <= 0xFFFF) {
        WriteNumber(0xDA, size, 2);
    } else {
        WriteNumber(0xDB, size, 4);
    }
    std::copy_n(text.data(), size, Reserve(size));
    usedSize += size;
}

void PackWriter::ArrayHeader(std::size_t count) {
    if (count < 16) return WriteByte(static_cast<uint8_t>(0x90 + count));
    count <= 0xFFFF ? WriteNumber(0xDC, count, 2) : WriteNumber(0xDD, count, 4);
}

void PackWriter::MapHeader(std::size_t count) {
    if (count < 16) return WriteByte(static_cast<uint8_t>(0x80 + count));
    count <= 0xFFFF ? WriteNumber(0xDE, count, 2) : WriteNumber(0xDF, count, 4);
}

void PackReader::ThrowTruncated() {
    throw MalformedDataError("the message ends too early");
}
void PackReader::ThrowOverflow() {
    throw MalformedDataError("the number is too large");
}

void PackReader::ThrowUnexpectedType() const {
    throw MalformedDataError(
        Format("code is invalid. code:{0} format:{1}", *cursor, FormatName(*cursor)));
}

const uint8_t* PackReader::Consume(std::size_t size) {
    if (Remaining() < size) ThrowTruncated();
    const uint8_t* bytes = cursor;
    cursor += size;
    return bytes;
}

/// Skips the type code and returns the number that follows.
template <class Number>
Number PackReader::ConsumeNumber() {
    const uint8_t* bytes = Consume(1 + sizeof(Number));
    std::make_unsigned_t<Number> number = 0;
    for (std::size_t i = 1; i <= sizeof(Number); ++i) {
        number = static_cast<decltype(number)>(number << 8 | bytes[i]);
    }
    return static_cast<Number>(number);
}

int64_t PackReader::ReadLongInt64() {
    switch (*cursor) {
        case 0xCC:
            return ConsumeNumber<uint8_t>();
        case 0xCD:
            return ConsumeNumber<uint16_t>();
        case 0xCE:
            return ConsumeNumber<uint32_t>();
        case 0xCF: {
            const auto number = ConsumeNumber<uint64_t>();
            if (number > std::numeric_limits<int64_t>::max()) ThrowOverflow();
            return static_cast<int64_t>(number);
        }
        case 0xD0:
            return ConsumeNumber<int8_t>();
        case 0xD1:
            return ConsumeNumber<int16_t>();
        case 0xD2:
            return ConsumeNumber<int32_t>();
        case 0xD3:
            return ConsumeNumber<int64_t>();
        default:
            ThrowUnexpectedType();
    }
}

int32_t PackReader::ReadLongInt32() {
    if (*cursor == 0xCF || *cursor == 0xD3) ThrowUnexpectedType();
    const int64_t number = ReadLongInt64();
    if (number > std::numeric_limits<int32_t>::max()) ThrowOverflow();
    return static_cast<int32_t>(number);
}

float PackReader::Single() {
    if (Peek() == 0xCA) return std::bit_cast<float>(ConsumeNumber<uint32_t>());
    if (*cursor == 0xCF) return static_cast<float>(ConsumeNumber<uint64_t>());
    return static_cast<float>(Int64());
}

PackKind PackReader::PeekKind() const {
    const uint8_t code = Peek();
    if (code < 0x80 || code >= 0xE0) return PackKind::Int;
    if (code < 0x90 || code >= 0xDE) return PackKind::Map;
    if (code < 0xA0 || code >= 0xDC) return PackKind::Array;
    if (code < 0xC0 || code >= 0xD9) return PackKind::Text;
    if (code == 0xC0) return PackKind::Nil;
    if (code == 0xC2 || code == 0xC3) return PackKind::Bool;
    if (code == 0xCA) return PackKind::Single;
    return code >= 0xCC && code < 0xD4 ? PackKind::Int : PackKind::Other;
}

void PackReader::Nil() {
    if (!TrySkipNil()) ThrowUnexpectedType();
}

bool PackReader::Bool() {
    if ((Peek() & 0xFE) != 0xC2) ThrowUnexpectedType();
    return *cursor++ == 0xC3;
}

std::string_view PackReader::ReadLongText() {
    std::size_t size = 0;
    switch (*cursor) {
        case 0xD9:
            size = ConsumeNumber<uint8_t>();
            break;
        case 0xDA:
            size = ConsumeNumber<uint16_t>();
            break;
        case 0xDB:
            size = ConsumeNumber<uint32_t>();
            break;
        default:
            if ((*cursor & 0xE0) != 0xA0) ThrowUnexpectedType();
            ThrowTruncated();
    }
    return {reinterpret_cast<const char*>(Consume(size)), size};
}

/// Reads the number of entries in an array or map. Supports all three header formats. Throws if the
/// remaining data is too short for that many entries of at least `minEntrySize` bytes.
std::size_t PackReader::Count(uint8_t shortCode, uint8_t longCode, std::size_t minEntrySize) {
    std::size_t count = 0;
    if ((Peek() & 0xF0) == shortCode) {
        count = *cursor++ & 0x0F;
    } else if (*cursor == longCode) {
        count = ConsumeNumber<uint16_t>();
    } else if (*cursor == longCode + 1) {
        count = ConsumeNumber<uint32_t>();
    } else {
        ThrowUnexpectedType();
    }
    if (count * minEntrySize > Remaining()) ThrowTruncated();
    return count;
}

std::size_t PackReader::ArrayHeader() {
    return Count(0x90, 0xDC, 1);
}
std::size_t PackReader::MapHeader() {
    return Count(0x80, 0xDE, 2);
}

void PackReader::Claim(std::size_t size) {
    if (size > remainingMemory) throw MalformedDataError("the message takes too much memory");
    remainingMemory -= size;
}

/// Skips a value that isn't an array or map.
void PackReader::SkipScalar() {
    // The number of bytes after each type code from C0 to D8. For binaries and extensions of
    // variable length, the length field and the data are added below.
    constexpr uint8_t trailingSizes[] = {0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 4, 8, 1,
                                         2, 4, 8, 1, 2, 4, 8, 2, 3, 5, 9, 17};
    const uint8_t code = *cursor;
    if (code < 0x80 || code >= 0xE0) {
        ++cursor;
    } else if (code < 0xC0 || code >= 0xD9) {
        Text();
    } else {
        std::size_t size = trailingSizes[code - 0xC0];
        if (code == 0xC4 || code == 0xC7) {
            size += ConsumeNumber<uint8_t>();
        } else if (code == 0xC5 || code == 0xC8) {
            size += ConsumeNumber<uint16_t>();
        } else if (code == 0xC6 || code == 0xC9) {
            size += ConsumeNumber<uint32_t>();
        } else {
            ++cursor;
        }
        Consume(size);
    }
}

void PackReader::Skip() {
    // Counting the values left to skip avoids recursion into nested values.
    for (std::size_t values = 1; values > 0; --values) {
        const PackKind kind = PeekKind();
        if (kind == PackKind::Map) {
            values += MapHeader() * 2;
        } else if (kind == PackKind::Array) {
            values += ArrayHeader();
        } else if (*cursor == 0xC1) {
            ThrowUnexpectedType();
        } else {
            SkipScalar();
        }
    }
}

}  // namespace ruvo
