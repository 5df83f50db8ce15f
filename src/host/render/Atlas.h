#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "host/render/Mesh.h"
#include "host/render/Sprite.h"

namespace ruvo::host {

/// Collects all small pictures in a few large textures, so that a screen is drawn in few steps.
class Atlas {
public:
    struct Region {
        TexturePtr texture;
        Rect uv;
        /// For a letter: from its place on the line to the lower left corner, in pixels.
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

    /// The sprite drawn for a size in pixels. It may come a little larger, or smaller where it is
    /// stretched a lot.
    Region Get(const Sprite& sprite, Vector2 pixelSize);

    /// Starts afresh when much has gathered. Regions of an older generation are no longer valid.
    void Tidy();
    void Clear();
    uint32_t Generation() const { return generation; }

private:
    struct Page {
        TexturePtr texture;
        /// Pictures of like height stand side by side on shelves.
        struct Shelf {
            int y, height, x;
        };
        std::vector<Shelf> shelves;
        int top = 0;
    };
    struct KeyHash {
        std::size_t operator()(const Key& key) const {
            return key.owner * 0x9E3779B97F4A7C15u ^ key.detail * 0xC2B2AE3D27D4EB4Fu;
        }
    };

    static bool Fit(Page& page, int width, int height, int& x, int& y);

    std::vector<Page> pages;
    std::size_t mostPages = 4;
    std::unordered_map<Key, Region, KeyHash> regions;
    uint32_t generation = 1;
};

}  // namespace ruvo::host
