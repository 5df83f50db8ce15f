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

/// Encodes values into a reusable buffer.
class PackWriter {
public:
    void Nil() { WriteByte(0xC0); }
    void Bool(bool value) { WriteByte(value ? 0xC3 : 0xC2); }
    void Int(int64_t value);
    void Single(float value);
    void Text(std::string_view text);
    void ArrayHeader(std::size_t count);
    void MapHeader(std::size_t count);

    /// Appends pre-encoded data.
    template <std::size_t Size>
    void AppendEncoded(const std::array<char, Size>& bytes);

    std::span<const uint8_t> Bytes() const { return {buffer.get(), usedSize}; }
    void Clear() { usedSize = 0; }

private:
    uint8_t* Reserve(std::size_t size);
    void Grow(std::size_t size);
    void WriteByte(uint8_t byte);
    void WriteLongInt(int64_t value);
    void WriteNumber(uint8_t code, uint64_t number, int size);

    std::unique_ptr<uint8_t[]> buffer;
    std::size_t usedSize = 0;
    std::size_t capacity = 0;
};

enum class PackKind { Nil, Bool, Int, Single, Text, Array, Map, Other };

/// Decodes a sequence of values. Throws `MalformedDataError` if a value has an unexpected type or
/// is longer than the remaining data.
class PackReader {
public:
    explicit PackReader(std::span<const uint8_t> bytes)
        : cursor(bytes.data()), end(bytes.data() + bytes.size()) {}

    PackKind PeekKind() const;
    /// If the next value is nil, skips it and returns true. Otherwise, returns false.
    bool TrySkipNil();
    /// Skips a nil value. Throws if the next value isn't nil.
    void Nil();
    bool Bool();
    /// Reads a 32-bit integer. Throws if the value is encoded as a 64-bit integer, even if it would
    /// fit.
    int32_t Int32();
    int64_t Int64();
    /// Reads a 32-bit float. Also accepts integers, but not 64-bit floats.
    float Single();
    /// Reads a string. Returns a view of the input data, which may contain invalid UTF-8.
    std::string_view Text();
    std::size_t ArrayHeader();
    std::size_t MapHeader();
    /// Skips one value, including any nested values.
    void Skip();

    std::size_t Remaining() const { return static_cast<std::size_t>(end - cursor); }
    /// Counts `size` bytes towards the memory limit for lists. Throws if the limit is exceeded. The
    /// limit prevents small malicious messages from making the reader allocate gigabytes.
    void Claim(std::size_t size);

private:
    uint8_t Peek() const;
    const uint8_t* Consume(std::size_t size);
    template <class Number>
    Number ConsumeNumber();
    int32_t ReadLongInt32();
    int64_t ReadLongInt64();
    std::string_view ReadLongText();
    std::size_t Count(uint8_t shortCode, uint8_t longCode, std::size_t minEntrySize);
    void SkipScalar();
    [[noreturn]] void ThrowUnexpectedType() const;
    [[noreturn]] static void ThrowTruncated();
    [[noreturn]] static void ThrowOverflow();

    const uint8_t* cursor;
    const uint8_t* end;
    std::size_t remainingMemory = 128 << 20;
};

}  // namespace ruvo

#include "wire/MessagePackDetail.h"
