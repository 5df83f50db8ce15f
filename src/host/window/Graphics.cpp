#include "host/window/Graphics.h"

#include <epoxy/gl.h>

#include <stdexcept>
#include <string>

namespace ruvo::host {

namespace {

uint32_t CompileShader(uint32_t kind, const char* source) {
    const uint32_t shader = glCreateShader(kind);
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    int isCompiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
    if (!isCompiled) {
        char problem[1024] = "";
        glGetShaderInfoLog(shader, sizeof problem, nullptr, problem);
        throw std::runtime_error(std::string("Can't compile a shader: ") + problem);
    }
    return shader;
}

}  // namespace

ShaderProgram::ShaderProgram(const char* vertexSource, const char* fragmentSource)
    : handle(glCreateProgram()) {
    for (const auto& [kind, source] : {std::pair(GL_VERTEX_SHADER, vertexSource),
                                       std::pair(GL_FRAGMENT_SHADER, fragmentSource)}) {
        const uint32_t shader = CompileShader(static_cast<uint32_t>(kind), source);
        glAttachShader(handle, shader);
        glDeleteShader(shader);
    }
    glLinkProgram(handle);
}

ShaderProgram::~ShaderProgram() {
    glDeleteProgram(handle);
}

void ShaderProgram::Use() const {
    glUseProgram(handle);
}

int ShaderProgram::UniformLocation(const char* name) const {
    return glGetUniformLocation(handle, name);
}

GpuTextureCache::~GpuTextureCache() {
    for (const auto& [id, uploaded] : textures) glDeleteTextures(1, &uploaded.handle);
}

uint32_t GpuTextureCache::Bind(const TexturePtr& texture) {
    UploadedTexture& uploaded = textures[texture->Id()];
    const auto& pixels = texture->GetBitmap();
    if (uploaded.handle == 0) {
        glGenTextures(1, &uploaded.handle);
        uploaded.texture = texture;
    }
    glBindTexture(GL_TEXTURE_2D, uploaded.handle);
    const Texture::RowRange rows = texture->ConsumeChangedRows();
    if (uploaded.width != pixels.width || uploaded.height != pixels.height) {
        const int edge = texture->IsRepeating() ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, pixels.width, pixels.height, 0, GL_RGBA,
                     GL_UNSIGNED_BYTE, pixels.data.data());
        uploaded.width = pixels.width;
        uploaded.height = pixels.height;
    } else if (rows.end > rows.begin) {
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, rows.begin, pixels.width, rows.end - rows.begin,
                        GL_RGBA, GL_UNSIGNED_BYTE, pixels.Row(rows.begin));
    }
    return uploaded.handle;
}

void GpuTextureCache::RemoveUnused() {
    std::erase_if(textures, [](const auto& entry) {
        const UploadedTexture& uploaded = entry.second;
        if (!uploaded.texture.expired()) return false;
        glDeleteTextures(1, &uploaded.handle);
        return true;
    });
}

}  // namespace ruvo::host
