#pragma once

// Inline fast paths for wire/MessagePack.h. They handle the short formats that most values use.
// Don't include this file directly.

namespace ruvo {

inline uint8_t* PackWriter::Reserve(std::size_t size) {
    if (capacity - used < size) Grow(size);
    return buffer.get() + used;
}

inline void PackWriter::Byte(uint8_t byte) {
    *Reserve(1) = byte;
    ++used;
}

inline void PackWriter::Int(int64_t value) {
    if (value >= -32 && value <= 127) {
        Byte(static_cast<uint8_t>(value));
    } else {
        LongInt(value);
    }
}

template <std::size_t Size>
void PackWriter::AppendEncoded(const std::array<char, Size>& bytes) {
    std::memcpy(Reserve(Size), bytes.data(), Size);
    used += Size;
}

inline uint8_t PackReader::Peek() const {
    if (at == end) ThrowTruncated();
    return *at;
}

inline bool PackReader::TrySkipNil() {
    if (Peek() != 0xC0) return false;
    ++at;
    return true;
}

inline int32_t PackReader::Int32() {
    const auto code = static_cast<int8_t>(Peek());
    if (code < -32) return LongInt32();
    ++at;
    return code;
}

inline int64_t PackReader::Int64() {
    const auto code = static_cast<int8_t>(Peek());
    if (code < -32) return LongInt64();
    ++at;
    return code;
}

inline std::string_view PackReader::Text() {
    const uint8_t code = Peek();
    const std::size_t size = code & 0x1F;
    if ((code & 0xE0) != 0xA0 || Remaining() <= size) return LongText();
    const auto* text = reinterpret_cast<const char*>(at + 1);
    at += 1 + size;
    return {text, size};
}

}  // namespace ruvo
