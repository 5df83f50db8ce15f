#pragma once

#include <array>
#include <cstdint>
#include <cstring>
#include <memory>
#include <span>
#include <string_view>

/// A minimal MessagePack implementation. The writer uses the shortest format for each value. The
/// reader rejects formats that the protocol doesn't allow for a type.
namespace ruvo {

/// Encodes values into a buffer. `Clear` retains the buffer's capacity.
class PackWriter {
public:
    void Nil() { Byte(0xC0); }
    void Bool(bool value) { Byte(value ? 0xC3 : 0xC2); }
    void Int(int64_t value);
    void Single(float value);
    void Text(std::string_view text);
    void ArrayHeader(std::size_t count);
    void MapHeader(std::size_t count);

    /// Appends pre-encoded data.
    template <std::size_t Size>
    void AppendEncoded(const std::array<char, Size>& bytes);

    std::span<const uint8_t> Bytes() const { return {buffer.get(), used}; }
    void Clear() { used = 0; }

private:
    uint8_t* Reserve(std::size_t size);
    void Grow(std::size_t size);
    void Byte(uint8_t byte);
    void LongInt(int64_t value);
    void LongHeader(uint8_t code, uint64_t number, int size);

    std::unique_ptr<uint8_t[]> buffer;
    std::size_t used = 0;
    std::size_t capacity = 0;
};

enum class PackKind { Nil, Bool, Int, Single, Text, Array, Map, Other };

/// Decodes a sequence of values. Throws `MalformedDataError` if a value has an unexpected type or
/// is longer than the remaining data.
class PackReader {
public:
    explicit PackReader(std::span<const uint8_t> bytes)
        : at(bytes.data()), end(bytes.data() + bytes.size()) {}

    PackKind NextKind() const;
    /// If the next value is nil, skips it and returns true.
    bool TrySkipNil();
    /// Skips a nil. Throws if the next value is anything else.
    void Nil();
    bool Bool();
    /// Throws if the value is encoded with 64 bits, even if it would fit into 32.
    int32_t Int32();
    int64_t Int64();
    /// Also accepts integers, but not 64-bit floats.
    float Single();
    /// Returns a view of the input data, which may contain invalid UTF-8.
    std::string_view Text();
    std::size_t ArrayHeader();
    std::size_t MapHeader();
    /// Skips one value, including everything nested in it.
    void Skip();

    std::size_t Remaining() const { return static_cast<std::size_t>(end - at); }
    /// Counts `size` towards the memory limit for lists, and throws if the limit is exceeded.
    /// Without a limit, a small message could make the reader allocate gigabytes.
    void Claim(std::size_t size);

private:
    uint8_t Peek() const;
    const uint8_t* Consume(std::size_t size);
    template <class Number>
    Number ConsumeNumber();
    int32_t LongInt32();
    int64_t LongInt64();
    std::string_view LongText();
    std::size_t Count(uint8_t shortCode, uint8_t longCode, std::size_t bytesEach);
    void SkipSimple();
    [[noreturn]] void ThrowUnexpectedType() const;
    [[noreturn]] static void ThrowTruncated();
    [[noreturn]] static void ThrowOverflow();

    const uint8_t* at;
    const uint8_t* end;
    std::size_t memoryLeft = 128 << 20;
};

}  // namespace ruvo

#include "wire/MessagePackDetail.h"
