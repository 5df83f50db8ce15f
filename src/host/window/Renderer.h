#pragma once

#include <cstdint>
#include <unordered_map>

#include "host/ui/Canvases.h"

namespace ruvo::host {

/// Draws the interface with OpenGL ES 3. Needs a current context for all its life.
class Renderer {
public:
    Renderer();
    ~Renderer();
    Renderer(const Renderer&) = delete;
    Renderer& operator=(const Renderer&) = delete;

    void Clear(Vector2 screen, Color color);
    /// Draws what belongs to a camera's picture, or, without one, what lies over everything.
    void Draw(const DrawList& list, const Camera* camera, Vector2 screen);
    /// What has been drawn, from top to bottom.
    static Pixels ReadScreen(Vector2 screen);

private:
    struct Uploaded {
        std::weak_ptr<Texture> texture;
        uint32_t handle = 0;
        int width = 0, height = 0;
    };

    uint32_t Bind(const TexturePtr& texture);
    void ForgetUnused();

    uint32_t program = 0, vertexArray = 0, vertexBuffer = 0, indexBuffer = 0;
    int screenPlace = -1;
    uint64_t uploadedVersion = 0;
    std::unordered_map<uint64_t, Uploaded> textures;
};

}  // namespace ruvo::host
