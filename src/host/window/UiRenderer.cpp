#include "host/window/UiRenderer.h"

#include <epoxy/gl.h>

#include <cstddef>
#include <glm/common.hpp>

namespace ruvo::host {

namespace {

constexpr const char* vertexShader = R"(#version 300 es
uniform vec2 screen;
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
out vec2 textureCoord;
out vec4 tint;
void main() {
    gl_Position = vec4(position / screen * 2.0 - 1.0, 0.0, 1.0);
    textureCoord = vec2(uv.x, 1.0 - uv.y);
    tint = vec4(color.rgb * color.a, color.a);
}
)";

constexpr const char* fragmentShader = R"(#version 300 es
precision mediump float;
uniform sampler2D image;
in highp vec2 textureCoord;
in vec4 tint;
out vec4 color;
void main() {
    color = texture(image, textureCoord) * tint;
}
)";

/// The fragment shader for masks with rounded corners. It is a separate shader because the
/// calculation would slow down the entire UI on devices without a GPU.
constexpr const char* roundedClipFragmentShader = R"(#version 300 es
precision mediump float;
uniform sampler2D image;
uniform highp vec4 roundArea;
uniform highp float radius;
in highp vec2 textureCoord;
in vec4 tint;
out vec4 color;
void main() {
    highp vec2 center = (roundArea.xy + roundArea.zw) * 0.5;
    highp vec2 innerExtent = (roundArea.zw - roundArea.xy) * 0.5 - radius;
    highp vec2 cornerDistance = max(abs(gl_FragCoord.xy - center) - innerExtent, 0.0);
    color = texture(image, textureCoord) * tint * clamp(radius + 0.5 - length(cornerDistance), 0.0, 1.0);
}
)";

}  // namespace

UiRenderer::UiRenderer()
    : defaultProgram(vertexShader, fragmentShader),
      roundedClipProgram(vertexShader, roundedClipFragmentShader),
      screenLocation(defaultProgram.UniformLocation("screen")),
      roundedClipScreenLocation(roundedClipProgram.UniformLocation("screen")),
      clipRectLocation(roundedClipProgram.UniformLocation("roundArea")),
      clipRadiusLocation(roundedClipProgram.UniformLocation("radius")) {
    glGenVertexArrays(1, &vertexArray);
    glBindVertexArray(vertexArray);
    glGenBuffers(1, &vertexBuffer);
    glGenBuffers(1, &indexBuffer);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    const auto attribute = [](uint32_t location, int count, uint32_t type, bool isNormalized,
                              std::size_t offset) {
        glEnableVertexAttribArray(location);
        glVertexAttribPointer(location, count, type, isNormalized, sizeof(Vertex),
                              reinterpret_cast<const void*>(offset));
    };
    attribute(0, 2, GL_FLOAT, false, offsetof(Vertex, position));
    attribute(1, 2, GL_FLOAT, false, offsetof(Vertex, uv));
    attribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, color));
}

UiRenderer::~UiRenderer() {
    glDeleteBuffers(1, &vertexBuffer);
    glDeleteBuffers(1, &indexBuffer);
    glDeleteVertexArrays(1, &vertexArray);
}

void UiRenderer::Clear(const Rect& area, Color color) {
    const Vector2 corner = glm::round(area.min), size = glm::round(area.max) - corner;
    glEnable(GL_SCISSOR_TEST);
    glScissor(static_cast<int>(corner.x), static_cast<int>(corner.y), static_cast<int>(size.x),
              static_cast<int>(size.y));
    glClearColor(color.r, color.g, color.b, 1);
    glClear(GL_COLOR_BUFFER_BIT);
}

void UiRenderer::Draw(const DrawList& list, const Camera* camera, Vector2 screen) {
    glViewport(0, 0, static_cast<int>(screen.x), static_cast<int>(screen.y));
    defaultProgram.Use();
    glUniform2f(screenLocation, screen.x, screen.y);
    roundedClipProgram.Use();
    glUniform2f(roundedClipScreenLocation, screen.x, screen.y);
    glBindVertexArray(vertexArray);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_SCISSOR_TEST);
    if (std::exchange(uploadedListVersion, list.version) != list.version) {
        textures.RemoveUnused();
        const auto upload = [](uint32_t target, uint32_t buffer, const auto& data) {
            glBindBuffer(target, buffer);
            glBufferData(target, static_cast<std::ptrdiff_t>(data.size() * sizeof data[0]),
                         data.data(), GL_STREAM_DRAW);
        };
        upload(GL_ARRAY_BUFFER, vertexBuffer, list.vertices);
        upload(GL_ELEMENT_ARRAY_BUFFER, indexBuffer, list.indices);
    }
    for (const DrawList::DrawCall& step : list.steps) {
        if (step.camera != camera) continue;
        textures.Bind(step.texture);
        // Rounds to the nearest pixel, like the edges of images. Rounding outwards would leave a
        // thin line of images that are almost entirely clipped.
        const Vector2 low = glm::round(step.clip.min), high = glm::round(step.clip.max);
        glScissor(static_cast<int>(low.x), static_cast<int>(low.y),
                  static_cast<int>(high.x - low.x), static_cast<int>(high.y - low.y));
        const auto& [area, radius] = step.roundedClip;
        (radius > 0 ? roundedClipProgram : defaultProgram).Use();
        if (radius > 0) {
            glUniform4f(clipRectLocation, area.min.x, area.min.y, area.max.x, area.max.y);
            glUniform1f(clipRadiusLocation, radius);
        }
        glDrawElements(GL_TRIANGLES, static_cast<int>(step.endIndex - step.firstIndex),
                       GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(step.firstIndex * sizeof(uint32_t)));
    }
    glDisable(GL_SCISSOR_TEST);
}

Bitmap UiRenderer::ReadScreen(Vector2 screen) {
    const int width = static_cast<int>(screen.x), height = static_cast<int>(screen.y);
    Bitmap upsideDown(width, height), pixels(width, height);
    glPixelStorei(GL_PACK_ALIGNMENT, 4);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, upsideDown.data.data());
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            pixels.Row(y)[x] = upsideDown.Row(height - 1 - y)[x] | 0xff000000;
        }
    }
    return pixels;
}

}  // namespace ruvo::host
