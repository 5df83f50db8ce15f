#include "host/window/Renderer.h"

#include <epoxy/gl.h>

#include <cstddef>
#include <glm/common.hpp>
#include <stdexcept>
#include <string>

namespace ruvo::host {

namespace {

constexpr const char* vertexShader = R"(#version 300 es
uniform vec2 screen;
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
out vec2 texturePlace;
out vec4 tint;
void main() {
    gl_Position = vec4(position / screen * 2.0 - 1.0, 0.0, 1.0);
    texturePlace = vec2(uv.x, 1.0 - uv.y);
    tint = vec4(color.rgb * color.a, color.a);
}
)";

constexpr const char* pixelShader = R"(#version 300 es
precision mediump float;
uniform sampler2D picture;
in highp vec2 texturePlace;
in vec4 tint;
out vec4 color;
void main() {
    color = texture(picture, texturePlace) * tint;
}
)";

uint32_t Compile(uint32_t kind, const char* source) {
    const uint32_t shader = glCreateShader(kind);
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    int isCompiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
    if (!isCompiled) {
        char problem[1024] = "";
        glGetShaderInfoLog(shader, sizeof problem, nullptr, problem);
        throw std::runtime_error(std::string("The graphics driver refuses a shader: ") + problem);
    }
    return shader;
}

}  // namespace

Renderer::Renderer() {
    program = glCreateProgram();
    for (const auto& [kind, source] :
         {std::pair(GL_VERTEX_SHADER, vertexShader), std::pair(GL_FRAGMENT_SHADER, pixelShader)}) {
        const uint32_t shader = Compile(static_cast<uint32_t>(kind), source);
        glAttachShader(program, shader);
        glDeleteShader(shader);
    }
    glLinkProgram(program);
    screenPlace = glGetUniformLocation(program, "screen");

    glGenVertexArrays(1, &vertexArray);
    glBindVertexArray(vertexArray);
    glGenBuffers(1, &vertexBuffer);
    glGenBuffers(1, &indexBuffer);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    const auto attribute = [](uint32_t place, int count, uint32_t type, bool isShare,
                              std::size_t offset) {
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, count, type, isShare, sizeof(Vertex),
                              reinterpret_cast<const void*>(offset));
    };
    attribute(0, 2, GL_FLOAT, false, offsetof(Vertex, position));
    attribute(1, 2, GL_FLOAT, false, offsetof(Vertex, uv));
    attribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, color));
}

Renderer::~Renderer() {
    for (const auto& [id, uploaded] : textures) glDeleteTextures(1, &uploaded.handle);
    glDeleteBuffers(1, &vertexBuffer);
    glDeleteBuffers(1, &indexBuffer);
    glDeleteVertexArrays(1, &vertexArray);
    glDeleteProgram(program);
}

void Renderer::Clear(Vector2 screen, Color color) {
    glDisable(GL_SCISSOR_TEST);
    glViewport(0, 0, static_cast<int>(screen.x), static_cast<int>(screen.y));
    glClearColor(color.r, color.g, color.b, 1);
    glClear(GL_COLOR_BUFFER_BIT);
}

uint32_t Renderer::Bind(const TexturePtr& texture) {
    Uploaded& uploaded = textures[texture->Id()];
    const auto& pixels = texture->GetPixels();
    if (uploaded.handle == 0) {
        glGenTextures(1, &uploaded.handle);
        uploaded.texture = texture;
    }
    glBindTexture(GL_TEXTURE_2D, uploaded.handle);
    const Texture::Rows rows = texture->TakeChangedRows();
    if (uploaded.width != pixels.width || uploaded.height != pixels.height) {
        const int edge = texture->Repeats() ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, pixels.width, pixels.height, 0, GL_RGBA,
                     GL_UNSIGNED_BYTE, pixels.data.data());
        uploaded.width = pixels.width;
        uploaded.height = pixels.height;
    } else if (rows.end > rows.first) {
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, rows.first, pixels.width, rows.end - rows.first,
                        GL_RGBA, GL_UNSIGNED_BYTE, pixels.Row(rows.first));
    }
    return uploaded.handle;
}

void Renderer::ForgetUnused() {
    std::erase_if(textures, [](const auto& entry) {
        const Uploaded& uploaded = entry.second;
        if (!uploaded.texture.expired()) return false;
        glDeleteTextures(1, &uploaded.handle);
        return true;
    });
}

void Renderer::Draw(const DrawList& list, const Camera* camera, Vector2 screen) {
    glUseProgram(program);
    glUniform2f(screenPlace, screen.x, screen.y);
    glBindVertexArray(vertexArray);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_SCISSOR_TEST);
    if (std::exchange(uploadedVersion, list.version) != list.version) {
        ForgetUnused();
        const auto upload = [](uint32_t target, uint32_t buffer, const auto& data) {
            glBindBuffer(target, buffer);
            glBufferData(target, static_cast<std::ptrdiff_t>(data.size() * sizeof data[0]),
                         data.data(), GL_STREAM_DRAW);
        };
        upload(GL_ARRAY_BUFFER, vertexBuffer, list.vertices);
        upload(GL_ELEMENT_ARRAY_BUFFER, indexBuffer, list.indices);
    }
    for (const DrawList::Step& step : list.steps) {
        if (step.camera != camera) continue;
        Bind(step.texture);
        const Vector2 low = glm::floor(step.clip.min), high = glm::ceil(step.clip.max);
        glScissor(static_cast<int>(low.x), static_cast<int>(low.y),
                  static_cast<int>(high.x - low.x), static_cast<int>(high.y - low.y));
        glDrawElements(GL_TRIANGLES, static_cast<int>(step.endIndex - step.firstIndex),
                       GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(step.firstIndex * sizeof(uint32_t)));
    }
    glDisable(GL_SCISSOR_TEST);
}

Pixels Renderer::ReadScreen(Vector2 screen) {
    const int width = static_cast<int>(screen.x), height = static_cast<int>(screen.y);
    Pixels upsideDown(width, height), pixels(width, height);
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
