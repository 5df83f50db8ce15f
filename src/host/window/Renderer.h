#pragma once

#include <cstdint>

#include "host/ui/Canvases.h"
#include "host/window/Graphics.h"

namespace ruvo::host {

/// Draws the interface with OpenGL ES 3. Needs a current context for all its life.
class Renderer {
public:
    Renderer();
    ~Renderer();
    Renderer(const Renderer&) = delete;
    Renderer& operator=(const Renderer&) = delete;

    /// Fills a part of the screen.
    void Clear(const Rect& part, Color color);
    /// Draws what belongs to a camera's picture, or, without one, what lies over everything.
    void Draw(const DrawList& list, const Camera* camera, Vector2 screen);
    UploadedTextures& Textures() { return textures; }

    /// What has been drawn, from top to bottom.
    static Pixels ReadScreen(Vector2 screen);

private:
    ShaderProgram program, roundProgram;
    int screenPlace, roundScreenPlace, roundAreaPlace, radiusPlace;
    uint32_t vertexArray = 0, vertexBuffer = 0, indexBuffer = 0;
    uint64_t uploadedVersion = 0;
    UploadedTextures textures;
};

}  // namespace ruvo::host
