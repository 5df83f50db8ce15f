#include "wire/Message.h"

#include <lz4.h>

#include "base/Errors.h"
#include "base/Log.h"
#include "base/Text.h"
#include "wire/messages/Catalogue.h"

namespace ruvo {

namespace {

constexpr std::size_t smallestWrapped = 64;
constexpr std::size_t largestPlain = 16 << 20;
/// The highest ratio that a compressed block can reach.
constexpr std::size_t largestRatio = 255;
constexpr uint8_t wrapType = 99;
constexpr std::size_t wrapHeaderSize = 11;

void PutNumber(uint8_t* to, std::size_t number) {
    for (int i = 3; i >= 0; --i, number >>= 8) to[i] = static_cast<uint8_t>(number);
}

/// The size of the extension header that marks a wrapped body, 0 when the body is plain.
std::size_t WrapMarkSize(std::span<const uint8_t> body) {
    if (body.empty()) return 0;
    std::size_t size = 0;
    switch (body[0]) {
        case 0xD4:
        case 0xD5:
        case 0xD6:
        case 0xD7:
        case 0xD8:
            size = 2;
            break;
        case 0xC7:
            size = 3;
            break;
        case 0xC8:
            size = 4;
            break;
        case 0xC9:
            size = 6;
            break;
        default:
            return 0;
    }
    return body.size() >= size && body[size - 1] == wrapType ? size : 0;
}

}  // namespace

namespace detail {

PackWriter& FreshWriter() {
    thread_local PackWriter writer;
    writer.Clear();
    return writer;
}

MessageBody Wrap(std::span<const uint8_t> plain) {
    if (plain.size() < smallestWrapped) return {plain.begin(), plain.end()};
    const int bound = LZ4_compressBound(static_cast<int>(plain.size()));
    MessageBody body(wrapHeaderSize + static_cast<std::size_t>(bound));
    const int block = LZ4_compress_default(reinterpret_cast<const char*>(plain.data()),
                                           reinterpret_cast<char*>(body.data() + wrapHeaderSize),
                                           static_cast<int>(plain.size()), bound);
    body[0] = 0xC9;
    PutNumber(&body[1], static_cast<std::size_t>(block) + 5);
    body[5] = wrapType;
    body[6] = 0xD2;
    PutNumber(&body[7], plain.size());
    body.resize(wrapHeaderSize + static_cast<std::size_t>(block));
    return body;
}

void WriteNumber(PackWriter& out, InnerGamePacketType type) {
    out.Text("type");
    out.Whole(static_cast<int32_t>(type));
}

bool IsSentAs(InnerGamePacketType type, std::string_view requestClass) {
    const CatalogueEntry* entry = FindMessage(type);
    if (entry && entry->request == requestClass) return true;
    Log::Error(
        Format("{0} cannot be sent as message {1}.", requestClass, static_cast<int32_t>(type)));
    return false;
}

}  // namespace detail

std::span<const uint8_t> PlainBody(std::span<const uint8_t> body) {
    const std::size_t mark = WrapMarkSize(body);
    if (mark == 0) return body;

    PackReader in(body.subspan(mark));
    const int32_t size = in.Int32();
    const std::span<const uint8_t> block = body.last(in.Remaining());
    const auto corrupted = [] {
        throw MalformedData("LZ4 block is corrupted, or invalid length has been given.");
    };
    if (size <= 0) corrupted();
    const auto plainSize = static_cast<std::size_t>(size);
    if (plainSize > largestPlain || plainSize > block.size() * largestRatio) corrupted();

    thread_local std::vector<uint8_t> plain(65809);
    if (plain.size() < plainSize) plain.resize(plainSize);
    const int written = LZ4_decompress_safe(reinterpret_cast<const char*>(block.data()),
                                            reinterpret_cast<char*>(plain.data()),
                                            static_cast<int>(block.size()), size);
    if (written != size) corrupted();
    return {plain.data(), plainSize};
}

MessageBody EncodeAnswer(InnerGamePacketType type) {
    PackWriter& out = detail::FreshWriter();
    out.MapHeader(1);
    detail::WriteNumber(out, type);
    return detail::Wrap(out.Bytes());
}

}  // namespace ruvo
