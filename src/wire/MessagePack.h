#pragma once

#include <array>
#include <cstdint>
#include <cstring>
#include <memory>
#include <span>
#include <string_view>

/// Our own small MessagePack: every value is written in its shortest form, and forms that the
/// protocol does not allow are refused instead of converted.
namespace ruvo {

/// Appends values to a buffer that keeps its memory when it is cleared.
class PackWriter {
public:
    void Nil() { Byte(0xC0); }
    void Bool(bool value) { Byte(value ? 0xC3 : 0xC2); }
    void Whole(int64_t value);
    void Single(float value);
    void Text(std::string_view text);
    void ArrayHeader(std::size_t count);
    void MapHeader(std::size_t count);

    /// Bytes that are packed already.
    template <std::size_t Size>
    void Packed(const std::array<char, Size>& bytes);

    std::span<const uint8_t> Bytes() const { return {buffer.get(), used}; }
    void Clear() { used = 0; }

private:
    uint8_t* Room(std::size_t size);
    void Grow(std::size_t size);
    void Byte(uint8_t byte);
    void LongWhole(int64_t value);
    void LongHeader(uint8_t code, uint64_t number, int size);

    std::unique_ptr<uint8_t[]> buffer;
    std::size_t used = 0;
    std::size_t capacity = 0;
};

enum class PackKind { Nil, Bool, Whole, Single, Text, Array, Map, Other };

/// Reads one value after the other. What is not as expected raises MalformedData; a size is
/// believed only as far as the remaining bytes can hold it.
class PackReader {
public:
    explicit PackReader(std::span<const uint8_t> bytes)
        : at(bytes.data()), end(bytes.data() + bytes.size()) {}

    PackKind NextKind() const;
    /// Moves past a nil, if one stands here.
    bool TakeNil();
    /// Refuses everything but nil.
    void Nil();
    bool Bool();
    /// Refuses the 64-bit forms, whatever their value.
    int32_t Int32();
    int64_t Int64();
    /// A single, or any whole number.
    float Single();
    /// The text's bytes as they are, inside the buffer that is read.
    std::string_view Text();
    std::size_t ArrayHeader();
    std::size_t MapHeader();
    /// Moves past one value and everything in it, however deep.
    void Skip();

    std::size_t Remaining() const { return static_cast<std::size_t>(end - at); }
    /// Counts the memory that lists take, so that a small body cannot ask for gigabytes.
    void Claim(std::size_t size);

private:
    uint8_t Peek() const;
    const uint8_t* Take(std::size_t size);
    template <class Number>
    Number TakeNumber();
    int32_t LongInt32();
    int64_t LongWhole();
    std::string_view LongText();
    std::size_t Count(uint8_t shortCode, uint8_t longCode, std::size_t bytesEach);
    void SkipSimple();
    [[noreturn]] void Refuse() const;
    [[noreturn]] static void EndsTooEarly();
    [[noreturn]] static void Overflow();

    const uint8_t* at;
    const uint8_t* end;
    std::size_t memoryLeft = 128 << 20;
};

}  // namespace ruvo

#include "wire/MessagePackDetail.h"
