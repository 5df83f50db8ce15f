#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "host/render/Mesh.h"
#include "host/render/Sprite.h"

namespace ruvo::host {

/// A texture atlas that packs small images into a few large textures to reduce draw calls.
class Atlas {
public:
    struct Region {
        TexturePtr texture;
        Rect uv;
        /// For glyphs, the offset in pixels from the origin on the baseline to the image's
        /// bottom-left corner. Zero for sprites.
        Vector2 offset{0};
        Vector2 size{0};
    };
    /// Identifies an image by its sprite or glyph (`owner`) and its rendered size and subpixel
    /// offset (`detail`).
    struct Key {
        uint64_t owner;
        uint64_t detail;
        bool operator==(const Key&) const = default;
    };

    const Region* Find(Key key) const;
    const Region& Add(Key key, const Bitmap& pixels, Vector2 offset = Vector2(0));

    /// Returns a sprite's region in the atlas, rasterising the sprite on first use at each size.
    /// The region's size may differ from `pixelSize`.
    Region Get(const Sprite& sprite, Vector2 pixelSize);

    /// Clears the atlas if it has grown too large. This invalidates all regions and increments the
    /// generation.
    void ClearIfFull();
    void Clear();
    uint32_t Generation() const { return generation; }

private:
    struct Page {
        TexturePtr texture;
        /// A row of images of similar height.
        struct Shelf {
            int y, height, usedWidth;
        };
        std::vector<Shelf> shelves;
        int usedHeight = 0;
    };
    struct KeyHash {
        std::size_t operator()(const Key& key) const {
            return key.owner * 0x9E3779B97F4A7C15u ^ key.detail * 0xC2B2AE3D27D4EB4Fu;
        }
    };

    static bool Allocate(Page& page, int width, int height, int& x, int& y);

    std::vector<Page> pages;
    std::size_t maxPages = 4;
    std::unordered_map<Key, Region, KeyHash> regions;
    uint32_t generation = 1;
};

}  // namespace ruvo::host
