#pragma once

#include <cstdint>

#include "host/ui/Canvases.h"
#include "host/window/Graphics.h"

namespace ruvo::host {

/// Renders the UI with OpenGL ES 3. Requires a current GL context for its entire lifetime.
class Renderer {
public:
    Renderer();
    ~Renderer();
    Renderer(const Renderer&) = delete;
    Renderer& operator=(const Renderer&) = delete;

    /// Fills a part of the screen with a colour.
    void Clear(const Rect& part, Color color);
    /// Draws the canvases that belong to a camera, or the overlay canvases if `camera` is null.
    void Draw(const DrawList& list, const Camera* camera, Vector2 screen);
    UploadedTextures& Textures() { return textures; }

    /// Reads back the pixels that have been drawn to the screen so far.
    static Pixels ReadScreen(Vector2 screen);

private:
    ShaderProgram program, roundProgram;
    int screenLocation, roundScreenLocation, roundAreaLocation, radiusLocation;
    uint32_t vertexArray = 0, vertexBuffer = 0, indexBuffer = 0;
    uint64_t uploadedVersion = 0;
    UploadedTextures textures;
};

}  // namespace ruvo::host
