#pragma once

#include <cstdint>

#include "host/ui/Canvases.h"
#include "host/window/Graphics.h"

namespace ruvo::host {

/// Renders the UI with OpenGL ES 3. Requires a current GL context throughout its lifetime.
class UiRenderer {
public:
    UiRenderer();
    ~UiRenderer();
    UiRenderer(const UiRenderer&) = delete;
    UiRenderer& operator=(const UiRenderer&) = delete;

    /// Fills an area of the screen with a colour.
    void Clear(const Rect& area, Color color);
    /// Draws a camera's canvases, or the overlay canvases if `camera` is null.
    void Draw(const DrawList& list, const Camera* camera, Vector2 screen);
    GpuTextureCache& Textures() { return textures; }

    /// Reads back the pixels rendered to the screen so far.
    static Bitmap ReadScreen(Vector2 screen);

private:
    ShaderProgram defaultProgram, roundedClipProgram;
    int screenLocation, roundedClipScreenLocation, clipRectLocation, clipRadiusLocation;
    uint32_t vertexArray = 0, vertexBuffer = 0, indexBuffer = 0;
    uint64_t uploadedListVersion = 0;
    GpuTextureCache textures;
};

}  // namespace ruvo::host
