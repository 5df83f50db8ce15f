#include "host/render/Texture.h"

#include <SDL2/SDL_image.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <map>
#include <sstream>
#include <stdexcept>
#include <utility>

#include "base/Json.h"
#include "base/Log.h"
#include "base/Services.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"
#include "host/objects/Templates.h"

namespace ruvo::host {

namespace {

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

std::string ReadImageFile(const std::filesystem::path& file) {
    auto bytes = ReadFile(file);
    if (!bytes) throw std::runtime_error(file.string() + " not found");
    return *std::move(bytes);
}

Surface Decode(const std::string& bytes, const std::filesystem::path& file, int width, int height) {
    SDL_RWops* const stream = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
    if (!stream) throw std::runtime_error(file.string() + " is empty");
    Surface loaded(nullptr, SDL_FreeSurface);
    if (IsVectorImage(file)) {
        loaded.reset(IMG_LoadSizedSVG_RW(stream, width, height));
        SDL_RWclose(stream);
    } else {
        loaded.reset(IMG_Load_RW(stream, 1));
    }
    Surface converted(
        loaded ? SDL_ConvertSurfaceFormat(loaded.get(), SDL_PIXELFORMAT_RGBA32, 0) : nullptr,
        SDL_FreeSurface);
    if (!converted) throw std::runtime_error(file.string() + ": " + IMG_GetError());
    return converted;
}

uint32_t PremultiplyAlpha(uint32_t color) {
    const uint32_t alpha = color >> 24;
    const auto part = [&](int shift) {
        return ((color >> shift & 0xff) * alpha + 127) / 255 << shift;
    };
    return part(0) | part(8) | part(16) | alpha << 24;
}

/// Resizes an image. Uses a box filter to shrink it, and nearest-neighbour sampling to enlarge it.
Bitmap Resize(const Bitmap& from, int width, int height) {
    Bitmap to(width, height);
    for (int y = 0; y < height; ++y) {
        const int top = y * from.height / height;
        const int bottom = std::max(top + 1, (y + 1) * from.height / height);
        for (int x = 0; x < width; ++x) {
            const int left = x * from.width / width;
            const int right = std::max(left + 1, (x + 1) * from.width / width);
            uint32_t sums[4] = {};
            for (int v = top; v < bottom; ++v) {
                for (int u = left; u < right; ++u) {
                    for (int i = 0; i < 4; ++i) sums[i] += from.Row(v)[u] >> (8 * i) & 0xff;
                }
            }
            const auto count = static_cast<uint32_t>((bottom - top) * (right - left));
            uint32_t& pixel = to.Row(y)[x];
            for (int i = 0; i < 4; ++i) pixel |= (sums[i] + count / 2) / count << (8 * i);
        }
    }
    return to;
}

/// Returns the value of an attribute such as width="48" in the <svg> tag, or an empty string.
std::string ReadAttribute(std::string_view head, std::string_view name) {
    const std::string mark = " " + std::string(name) + "=\"";
    const std::size_t found = head.find(mark);
    if (found == head.npos) return "";
    const std::string_view value = head.substr(found + mark.size());
    return std::string(value.substr(0, value.find('"')));
}

EdgeInsets ReadBorder(const std::string& value) {
    EdgeInsets edges;
    std::istringstream numbers(value);
    numbers >> edges.left;
    edges.top = edges.right = edges.bottom = edges.left;
    float top = 0;
    if (numbers >> top) {
        edges.top = top;
        numbers >> edges.right >> edges.bottom;
    }
    return edges;
}

}  // namespace

bool IsVectorImage(const std::filesystem::path& file) {
    return file.extension() == ".svg";
}

void Bitmap::CopyFrom(const Bitmap& other, int x, int y) {
    for (int row = 0; row < other.height; ++row) {
        std::copy_n(other.Row(row), other.width, Row(y + row) + x);
    }
}

Bitmap LoadBitmap(const std::filesystem::path& file, int width, int height) {
    const Surface surface = Decode(ReadImageFile(file), file, width, height);
    Bitmap pixels(surface->w, surface->h);
    for (int y = 0; y < pixels.height; ++y) {
        const auto* row = reinterpret_cast<const uint32_t*>(
            static_cast<const std::byte*>(surface->pixels) + std::ptrdiff_t{y} * surface->pitch);
        std::transform(row, row + pixels.width, pixels.Row(y), PremultiplyAlpha);
    }
    const bool fits = width == 0 || (pixels.width == width && pixels.height == height);
    return fits ? pixels : Resize(pixels, width, height);
}

ImageInfo ReadImageInfo(const std::filesystem::path& file) {
    const std::string text = ReadImageFile(file);
    if (IsVectorImage(file)) {
        // Vector graphics editors may insert other text before the tag.
        const std::size_t start = std::min(text.find("<svg"), text.size());
        const auto head = std::string_view(text).substr(start, text.find('>', start) - start);
        std::string viewBox = ReadAttribute(head, "viewBox");
        std::ranges::replace(viewBox, ',', ' ');
        float x = 0, y = 0, viewWidth = 0, viewHeight = 0;
        std::istringstream(viewBox) >> x >> y >> viewWidth >> viewHeight;
        const auto length = [&](std::string_view name, float defaultValue) {
            const std::string value = ReadAttribute(head, name);
            return value.empty() ? defaultValue : std::strtof(value.c_str(), nullptr);
        };
        return {length("width", viewWidth), length("height", viewHeight),
                ReadBorder(ReadAttribute(head, "data-border"))};
    }
    // The size is in the PNG header, so the image doesn't have to be decoded.
    if (text.size() > 24 && text.starts_with("\x89PNG")) {
        const auto number = [&](std::size_t at) {
            uint32_t value = 0;
            for (std::size_t i = at; i < at + 4; ++i) value = value << 8 | uint8_t(text[i]);
            return static_cast<float>(value);
        };
        return {number(16), number(20), {}};
    }
    const Bitmap pixels = LoadBitmap(file);
    return {static_cast<float>(pixels.width), static_cast<float>(pixels.height), {}};
}

uint64_t GenerateResourceId() {
    struct IdCounter {
        std::atomic<uint64_t> last = 0;
    };
    return ++Service<IdCounter>().last;
}

Texture::Texture(Bitmap pixels, bool isRepeating)
    : pixels(std::move(pixels)),
      id(GenerateResourceId()),
      isRepeating(isRepeating),
      changed{0, this->pixels.height} {}

void Texture::ReplaceRegion(const Bitmap& region, int x, int y) {
    pixels.CopyFrom(region, x, y);
    const bool wasChanged = changed.end > changed.begin;
    changed.begin = wasChanged ? std::min(changed.begin, y) : y;
    changed.end = wasChanged ? std::max(changed.end, y + region.height) : y + region.height;
}

void Texture::Replace(Bitmap image) {
    pixels = std::move(image);
    changed = {0, pixels.height};
}

Texture::RowRange Texture::ConsumeChangedRows() const {
    return std::exchange(changed, {});
}

TexturePtr FindTexture(std::string_view path) {
    // Keyed by file and modification time, because a download may replace the file.
    struct TextureCache {
        std::map<std::pair<std::string, std::filesystem::file_time_type>, std::weak_ptr<Texture>>
            known;
    };
    const auto file = Service<Assets>().Find(path);
    std::weak_ptr<Texture>& known =
        Service<TextureCache>().known[{file.string(), ModificationTime(file)}];
    if (TexturePtr texture = known.lock()) return texture;
    try {
        if (file.empty()) throw std::runtime_error("file not found");
        auto texture = std::make_shared<Texture>(LoadBitmap(file), true);
        known = texture;
        return texture;
    } catch (const std::exception& error) {
        Log::Exception("Can't load the image \"" + std::string(path) + "\"", error);
        return nullptr;
    }
}

}  // namespace ruvo::host

namespace ruvo {

void JsonSerializer<host::TexturePtr>::Read(const Json& json, host::TexturePtr& value,
                                            const JsonPath& jsonPath) {
    if (!json.is_string()) jsonPath.ThrowMismatch("the path of an image", json);
    const auto& path = json.get_ref<const std::string&>();
    value = path.empty() ? nullptr : host::FindTexture(path);
    if (path.empty()) return;
    if (!value) jsonPath.ThrowError("can't load the image \"" + path + "\"");
    Service<host::Templates>().AddDependency(path);
}

}  // namespace ruvo
