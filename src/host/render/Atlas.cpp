#include "host/render/Atlas.h"

#include <algorithm>
#include <cmath>

#include "base/Log.h"
#include "base/Numbers.h"

namespace ruvo::host {

namespace {

constexpr int pageSize = 2048;
constexpr int padding = 1;

/// Rounds the scale up to the next step, so that a growing image isn't rendered again every frame.
float RoundUpScale(float scale) {
    constexpr float stepsPerDoubling = 4;
    const float step = std::ceil(std::log2(std::max(scale, 1e-3f)) * stepsPerDoubling - 0.01f);
    return std::exp2(step / stepsPerDoubling);
}

}  // namespace

const Atlas::Region* Atlas::Find(Key key) const {
    const auto found = regions.find(key);
    return found == regions.end() ? nullptr : &found->second;
}

bool Atlas::Allocate(Page& page, int width, int height, int& x, int& y) {
    Page::Shelf* best = nullptr;
    for (Page::Shelf& shelf : page.shelves) {
        const bool fits = shelf.height >= height && shelf.usedWidth + width <= pageSize;
        if (fits && shelf.height <= height * 5 / 4 + 4 && (!best || shelf.height < best->height)) {
            best = &shelf;
        }
    }
    if (!best) {
        if (page.usedHeight + height > pageSize) return false;
        best = &page.shelves.emplace_back(page.usedHeight, height, 0);
        page.usedHeight += height;
    }
    x = best->usedWidth;
    y = best->y;
    best->usedWidth += width;
    return true;
}

const Atlas::Region& Atlas::Add(Key key, const Bitmap& pixels, Vector2 offset) {
    Region region;
    region.offset = offset;
    region.size = {pixels.width, pixels.height};
    const int width = pixels.width + padding, height = pixels.height + padding;
    if (width > pageSize / 2 || height > pageSize / 2) {
        region.texture = std::make_shared<Texture>(pixels);
        region.uv = {{0, 0}, {1, 1}};
    } else {
        int x = 0, y = 0;
        if (pages.empty() || !Allocate(pages.back(), width, height, x, y)) {
            auto texture = std::make_shared<Texture>(Bitmap(pageSize, pageSize));
            Allocate(pages.emplace_back(std::move(texture)), width, height, x, y);
        }
        region.texture = pages.back().texture;
        region.texture->ReplaceRegion(pixels, x, y);
        region.uv = {Vector2(x, pageSize - y - pixels.height) / float(pageSize),
                     Vector2(x + pixels.width, pageSize - y) / float(pageSize)};
    }
    return regions[key] = std::move(region);
}

Atlas::Region Atlas::Get(const Sprite& sprite, Vector2 pixelSize) {
    const Vector2 naturalSize(sprite.Width(), sprite.Height());
    if (sprite.GetTexture()) return {sprite.GetTexture(), {{0, 0}, {1, 1}}, {}, naturalSize};
    const Vector2 scales = pixelSize / naturalSize;
    // A higher resolution adds no detail to heavily stretched images, such as gradients.
    constexpr float maxStretch = 2;
    const float maxScale = maxStretch * std::min(scales.x, scales.y);
    float scale = std::min(std::max(scales.x, scales.y), maxScale);
    // Only SVG images are rendered larger than their natural size. Others would gain no detail, and
    // might exceed the maximum texture size.
    if (!IsVectorImage(sprite.File())) scale = std::min(scale, 1.0f);
    // Nine-slice images aren't rounded up, because their borders are drawn at exactly this size.
    if (sprite.Border() == EdgeInsets()) scale = RoundUpScale(scale);
    const int width = std::max(1, RoundHalfAway(naturalSize.x * scale));
    const int height = std::max(1, RoundHalfAway(naturalSize.y * scale));
    const Key key{sprite.Id(), uint64_t(uint32_t(width)) << 32 | uint32_t(height)};
    if (const Region* found = Find(key)) return *found;
    try {
        return Add(key, LoadBitmap(sprite.File(), width, height));
    } catch (const std::exception& error) {
        Log::Exception("Can't load a sprite", error);
        return Add(key, Bitmap(1, 1));
    }
}

void Atlas::ClearIfFull() {
    // The first call after `Clear` sets a new limit. It is higher than the number of pages that the
    // current screen needs, otherwise the atlas would be cleared every frame.
    if (maxPages == 0) maxPages = std::max<std::size_t>(4, pages.size() + 1);
    if (pages.size() > maxPages) Clear();
}

void Atlas::Clear() {
    pages.clear();
    regions.clear();
    maxPages = 0;
    ++generation;
}

}  // namespace ruvo::host
