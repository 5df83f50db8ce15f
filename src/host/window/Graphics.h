#pragma once

#include <cstdint>
#include <unordered_map>

#include "host/render/Texture.h"

namespace ruvo::host {

/// An OpenGL shader program. The constructor throws if a shader doesn't compile.
class ShaderProgram {
public:
    ShaderProgram(const char* vertexSource, const char* pixelSource);
    ~ShaderProgram();
    ShaderProgram(const ShaderProgram&) = delete;
    ShaderProgram& operator=(const ShaderProgram&) = delete;

    void Use() const;
    int UniformLocation(const char* name) const;

private:
    uint32_t handle;
};

/// A cache of textures in GPU memory.
class UploadedTextures {
public:
    UploadedTextures() = default;
    ~UploadedTextures();
    UploadedTextures(const UploadedTextures&) = delete;
    UploadedTextures& operator=(const UploadedTextures&) = delete;

    /// Uploads a texture if it is new or has changed, and binds it. Returns its OpenGL handle.
    uint32_t Bind(const TexturePtr& texture);
    void RemoveUnused();

private:
    struct UploadedTexture {
        std::weak_ptr<Texture> texture;
        uint32_t handle = 0;
        int width = 0, height = 0;
    };
    std::unordered_map<uint64_t, UploadedTexture> textures;
};

}  // namespace ruvo::host
