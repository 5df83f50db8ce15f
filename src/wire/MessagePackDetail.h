#pragma once

// Inline fast paths for wire/MessagePack.h. They handle the short formats that most values use.
// Don't include this file directly.

namespace ruvo {

inline uint8_t* PackWriter::Reserve(std::size_t size) {
    if (capacity - usedSize < size) Grow(size);
    return buffer.get() + usedSize;
}

inline void PackWriter::WriteByte(uint8_t byte) {
    *Reserve(1) = byte;
    ++usedSize;
}

inline void PackWriter::Int(int64_t value) {
    if (value >= -32 && value <= 127) {
        WriteByte(static_cast<uint8_t>(value));
    } else {
        WriteLongInt(value);
    }
}

template <std::size_t Size>
void PackWriter::AppendEncoded(const std::array<char, Size>& bytes) {
    std::memcpy(Reserve(Size), bytes.data(), Size);
    usedSize += Size;
}

inline uint8_t PackReader::Peek() const {
    if (cursor == end) ThrowTruncated();
    return *cursor;
}

inline bool PackReader::TrySkipNil() {
    if (Peek() != 0xC0) return false;
    ++cursor;
    return true;
}

inline int32_t PackReader::Int32() {
    const auto code = static_cast<int8_t>(Peek());
    if (code < -32) return ReadLongInt32();
    ++cursor;
    return code;
}

inline int64_t PackReader::Int64() {
    const auto code = static_cast<int8_t>(Peek());
    if (code < -32) return ReadLongInt64();
    ++cursor;
    return code;
}

inline std::string_view PackReader::Text() {
    const uint8_t code = Peek();
    const std::size_t size = code & 0x1F;
    if ((code & 0xE0) != 0xA0 || Remaining() <= size) return ReadLongText();
    const auto* text = reinterpret_cast<const char*>(cursor + 1);
    cursor += 1 + size;
    return {text, size};
}

}  // namespace ruvo
