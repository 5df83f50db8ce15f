#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "host/render/Mesh.h"
#include "host/render/Sprite.h"

namespace ruvo::host {

/// Packs small images into a few large textures to reduce draw calls.
class Atlas {
public:
    struct Region {
        TexturePtr texture;
        Rect uv;
        /// For glyphs: the lower left corner relative to the origin on the baseline, in pixels.
        Vector2 offset{0};
        Vector2 size{0};
    };
    struct Key {
        uint64_t owner;
        uint64_t detail;
        bool operator==(const Key&) const = default;
    };

    const Region* Find(Key key) const;
    const Region& Add(Key key, const Pixels& pixels, Vector2 offset = Vector2(0));

    /// Returns the sprite's image for a size in pixels. The image may be slightly larger than
    /// requested, or smaller if the sprite is heavily stretched.
    Region Get(const Sprite& sprite, Vector2 pixelSize);

    /// Clears the atlas if it has grown too large. This increments `Generation` and invalidates all
    /// regions.
    void ClearIfFull();
    void Clear();
    uint32_t Generation() const { return generation; }

private:
    struct Page {
        TexturePtr texture;
        /// A row of images of similar height.
        struct Shelf {
            int y, height, x;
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
