#include "host/render/Atlas.h"

#include <algorithm>
#include <cmath>

#include "base/Log.h"
#include "base/Numbers.h"

namespace ruvo::host {

namespace {

constexpr int pageSize = 2048;
constexpr int gap = 1;

/// Few different scales, so that a picture that grows is not drawn anew in every frame.
float StepUp(float scale) {
    constexpr float stepsPerDoubling = 4;
    const float step = std::ceil(std::log2(std::max(scale, 1e-3f)) * stepsPerDoubling - 0.01f);
    return std::exp2(step / stepsPerDoubling);
}

}  // namespace

const Atlas::Region* Atlas::Find(Key key) const {
    const auto found = regions.find(key);
    return found == regions.end() ? nullptr : &found->second;
}

bool Atlas::Fit(Page& page, int width, int height, int& x, int& y) {
    Page::Shelf* best = nullptr;
    for (Page::Shelf& shelf : page.shelves) {
        const bool fits = shelf.height >= height && shelf.x + width <= pageSize;
        if (fits && shelf.height <= height * 5 / 4 + 4 && (!best || shelf.height < best->height)) {
            best = &shelf;
        }
    }
    if (!best) {
        if (page.top + height > pageSize) return false;
        best = &page.shelves.emplace_back(page.top, height, 0);
        page.top += height;
    }
    x = best->x;
    y = best->y;
    best->x += width;
    return true;
}

const Atlas::Region& Atlas::Add(Key key, const Pixels& pixels, Vector2 offset) {
    Region region;
    region.offset = offset;
    region.size = {pixels.width, pixels.height};
    const int width = pixels.width + gap, height = pixels.height + gap;
    if (width > pageSize / 2 || height > pageSize / 2) {
        region.texture = std::make_shared<Texture>(pixels);
        region.uv = {{0, 0}, {1, 1}};
    } else {
        int x = 0, y = 0;
        if (pages.empty() || !Fit(pages.back(), width, height, x, y)) {
            auto texture = std::make_shared<Texture>(Pixels(pageSize, pageSize));
            Fit(pages.emplace_back(std::move(texture)), width, height, x, y);
        }
        region.texture = pages.back().texture;
        region.texture->Place(pixels, x, y);
        region.uv = {Vector2(x, pageSize - y - pixels.height) / float(pageSize),
                     Vector2(x + pixels.width, pageSize - y) / float(pageSize)};
    }
    return regions[key] = std::move(region);
}

Atlas::Region Atlas::Get(const Sprite& sprite, Vector2 pixelSize) {
    const Vector2 natural(sprite.Width(), sprite.Height());
    if (sprite.GetTexture()) return {sprite.GetTexture(), {{0, 0}, {1, 1}}, {}, natural};
    const Vector2 scales = pixelSize / natural;
    // What is stretched more, such as a strip that fades out, has nothing to show that way.
    constexpr float mostStretch = 2;
    const float stretched = mostStretch * std::min(scales.x, scales.y);
    float scale = std::min(std::max(scales.x, scales.y), stretched);
    // Only drawings gain by being enlarged here. A painting might outgrow what a texture can be.
    if (!IsDrawing(sprite.File())) scale = std::min(scale, 1.0f);
    // Frames are asked for in the size in which their edges are drawn.
    if (sprite.Border() == Edges()) scale = StepUp(scale);
    const int width = std::max(1, RoundHalfAway(natural.x * scale));
    const int height = std::max(1, RoundHalfAway(natural.y * scale));
    const Key key{sprite.Id(), uint64_t(uint32_t(width)) << 32 | uint32_t(height)};
    if (const Region* found = Find(key)) return *found;
    try {
        return Add(key, LoadPicture(sprite.File(), width, height));
    } catch (const std::exception& error) {
        Log::Exception("A sprite cannot be shown", error);
        return Add(key, Pixels(1, 1));
    }
}

void Atlas::Tidy() {
    // Right after a fresh start there is only what one screen needs. If it were not allowed to need
    // that much, it would start afresh in every frame.
    if (mostPages == 0) mostPages = std::max<std::size_t>(4, pages.size() + 1);
    if (pages.size() > mostPages) Clear();
}

void Atlas::Clear() {
    pages.clear();
    regions.clear();
    mostPages = 0;
    ++generation;
}

}  // namespace ruvo::host
