#include "host/render/VideoDecoder.h"

#include <vpx/vp8dx.h>
#include <vpx/vpx_decoder.h>

#include <algorithm>
#include <stdexcept>

#include "host/device/Files.h"

namespace ruvo::host {

namespace {

constexpr std::size_t fileHeaderSize = 32, frameHeaderSize = 12;
constexpr int maxVideoSize = 4096;

std::size_t ReadLittleEndian(std::string_view data, std::size_t at, std::size_t bytes) {
    std::size_t number = 0;
    for (std::size_t i = bytes; i-- > 0;) {
        number = number << 8 | static_cast<unsigned char>(data[at + i]);
    }
    return number;
}

uint32_t YuvToColor(int y, int u, int v) {
    const auto part = [](int value) {
        return static_cast<uint32_t>(std::clamp((value + 128) >> 8, 0, 255));
    };
    const int luma = 298 * (y - 16), blue = u - 128, red = v - 128;
    return part(luma + 409 * red) | part(luma - 100 * blue - 208 * red) << 8 |
           part(luma + 516 * blue) << 16 | 0xff000000u;
}

}  // namespace

struct VideoDecoder::Decoder {
    Decoder() {
        if (vpx_codec_dec_init(&codec, vpx_codec_vp9_dx(), nullptr, 0)) {
            throw std::runtime_error("Can't initialise the VP9 decoder");
        }
    }
    ~Decoder() { vpx_codec_destroy(&codec); }

    vpx_codec_ctx_t codec{};
    /// Owned by the codec, and valid until the next frame is decoded.
    const vpx_image_t* image = nullptr;
};

VideoDecoder::VideoDecoder(const std::filesystem::path& file) {
    auto bytes = ReadFile(file);
    if (!bytes) throw std::runtime_error(file.string() + " not found");
    data = std::move(*bytes);
    const bool isVp9Video = data.size() > fileHeaderSize && data.starts_with("DKIF") &&
                            data.compare(8, 4, "VP90") == 0 &&
                            ReadLittleEndian(data, 6, 2) == fileHeaderSize;
    if (!isVp9Video) throw std::runtime_error(file.string() + " isn't a VP9 video");
    width = static_cast<int>(ReadLittleEndian(data, 12, 2));
    height = static_cast<int>(ReadLittleEndian(data, 14, 2));
    const std::size_t frames = ReadLittleEndian(data, 16, 4),
                      seconds = ReadLittleEndian(data, 20, 4);
    if (width < 1 || height < 1 || std::max(width, height) > maxVideoSize || !frames || !seconds) {
        throw std::runtime_error(file.string() + " has an invalid size or frame rate");
    }
    rate = static_cast<double>(frames) / static_cast<double>(seconds);
    unreadData = std::string_view(data).substr(fileHeaderSize);
    decoder = std::make_unique<Decoder>();
}

VideoDecoder::~VideoDecoder() = default;

bool VideoDecoder::DecodeNextFrame() {
    if (unreadData.empty()) return false;
    const auto corruptVideoError = [] { return std::runtime_error("The video is damaged"); };
    if (unreadData.size() < frameHeaderSize) throw corruptVideoError();
    const std::size_t length = ReadLittleEndian(unreadData, 0, 4);
    unreadData.remove_prefix(frameHeaderSize);
    if (length == 0 || length > unreadData.size()) throw corruptVideoError();
    const auto* const compressedFrame = reinterpret_cast<const uint8_t*>(unreadData.data());
    unreadData.remove_prefix(length);
    decoder->image = nullptr;
    if (vpx_codec_decode(&decoder->codec, compressedFrame, static_cast<unsigned>(length), nullptr,
                         0)) {
        throw corruptVideoError();
    }
    vpx_codec_iter_t next = nullptr;
    decoder->image = vpx_codec_get_frame(&decoder->codec, &next);
    const vpx_image_t* const image = decoder->image;
    const bool isValid = image && image->fmt == VPX_IMG_FMT_I420 &&
                         image->d_w == static_cast<unsigned>(width) &&
                         image->d_h == static_cast<unsigned>(height);
    if (!isValid) throw corruptVideoError();
    return true;
}

Bitmap VideoDecoder::CurrentFrame() const {
    Bitmap pixels(width, height);
    const vpx_image_t* const image = decoder->image;
    if (!image) return pixels;
    for (int y = 0; y < height; ++y) {
        const auto row = [&](int plane, int line) {
            return image->planes[plane] + static_cast<std::ptrdiff_t>(image->stride[plane]) * line;
        };
        const uint8_t* const luma = row(VPX_PLANE_Y, y);
        const uint8_t* const blue = row(VPX_PLANE_U, y / 2);
        const uint8_t* const red = row(VPX_PLANE_V, y / 2);
        uint32_t* const out = pixels.Row(y);
        for (int x = 0; x < width; ++x) out[x] = YuvToColor(luma[x], blue[x / 2], red[x / 2]);
    }
    return pixels;
}

}  // namespace ruvo::host
