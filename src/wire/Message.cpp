#include "wire/Message.h"

#include <lz4.h>

#include "base/Errors.h"
#include "base/Log.h"
#include "base/Text.h"
#include "wire/messages/Catalogue.h"

namespace ruvo {

namespace {

constexpr std::size_t minSizeToCompress = 64;
constexpr std::size_t maxPlainSize = 16 << 20;
/// The maximum compression ratio of an LZ4 block.
constexpr std::size_t maxCompressionRatio = 255;
constexpr uint8_t extensionType = 99;
constexpr std::size_t compressionHeaderSize = 11;

void WriteBigEndian(uint8_t* to, std::size_t number) {
    for (int i = 3; i >= 0; --i, number >>= 8) to[i] = static_cast<uint8_t>(number);
}

/// Returns the size of the extension header that marks a compressed body, or 0 if the body isn't
/// compressed.
std::size_t ExtensionHeaderSize(std::span<const uint8_t> body) {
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
    return body.size() >= size && body[size - 1] == extensionType ? size : 0;
}

}  // namespace

namespace detail {

PackWriter& GetClearedWriter() {
    thread_local PackWriter writer;
    writer.Clear();
    return writer;
}

MessageBody Compress(std::span<const uint8_t> plainBody) {
    if (plainBody.size() < minSizeToCompress) return {plainBody.begin(), plainBody.end()};
    const int bound = LZ4_compressBound(static_cast<int>(plainBody.size()));
    MessageBody body(compressionHeaderSize + static_cast<std::size_t>(bound));
    const int block =
        LZ4_compress_default(reinterpret_cast<const char*>(plainBody.data()),
                             reinterpret_cast<char*>(body.data() + compressionHeaderSize),
                             static_cast<int>(plainBody.size()), bound);
    body[0] = 0xC9;
    WriteBigEndian(&body[1], static_cast<std::size_t>(block) + 5);
    body[5] = extensionType;
    body[6] = 0xD2;
    WriteBigEndian(&body[7], plainBody.size());
    body.resize(compressionHeaderSize + static_cast<std::size_t>(block));
    return body;
}

void WriteMessageType(PackWriter& out, InnerGamePacketType type) {
    out.Text("type");
    out.Int(static_cast<int32_t>(type));
}

bool IsValidRequestClass(InnerGamePacketType type, std::string_view requestClass) {
    const CatalogueEntry* entry = FindCatalogueEntry(type);
    if (entry && entry->request == requestClass) return true;
    Log::Error(Format("Can't send {0} as message {1}", requestClass, static_cast<int32_t>(type)));
    return false;
}

}  // namespace detail

std::span<const uint8_t> Decompress(std::span<const uint8_t> body) {
    const std::size_t mark = ExtensionHeaderSize(body);
    if (mark == 0) return body;

    PackReader in(body.subspan(mark));
    const int32_t size = in.Int32();
    const std::span<const uint8_t> block = body.last(in.Remaining());
    const auto throwCorrupted = [] {
        throw MalformedDataError("LZ4 block is corrupted, or invalid length has been given.");
    };
    if (size <= 0) throwCorrupted();
    const auto plainSize = static_cast<std::size_t>(size);
    if (plainSize > maxPlainSize || plainSize > block.size() * maxCompressionRatio)
        throwCorrupted();

    thread_local std::vector<uint8_t> plainBuffer(65809);
    if (plainBuffer.size() < plainSize) plainBuffer.resize(plainSize);
    const int writtenSize = LZ4_decompress_safe(reinterpret_cast<const char*>(block.data()),
                                                reinterpret_cast<char*>(plainBuffer.data()),
                                                static_cast<int>(block.size()), size);
    if (writtenSize != size) throwCorrupted();
    return {plainBuffer.data(), plainSize};
}

MessageBody EncodeServerMessage(InnerGamePacketType type) {
    PackWriter& out = detail::GetClearedWriter();
    out.MapHeader(1);
    detail::WriteMessageType(out, type);
    return detail::Compress(out.Bytes());
}

}  // namespace ruvo
