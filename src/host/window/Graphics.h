#pragma once

#include <cstdint>
#include <unordered_map>

#include "host/render/Texture.h"

namespace ruvo::host {

/// An OpenGL shader program. The constructor throws if compilation fails.
class ShaderProgram {
public:
    ShaderProgram(const char* vertexSource, const char* fragmentSource);
    ~ShaderProgram();
    ShaderProgram(const ShaderProgram&) = delete;
    ShaderProgram& operator=(const ShaderProgram&) = delete;

    void Use() const;
    int UniformLocation(const char* name) const;

private:
    uint32_t handle;
};

/// A cache of textures uploaded to the GPU.
class GpuTextureCache {
public:
    GpuTextureCache() = default;
    ~GpuTextureCache();
    GpuTextureCache(const GpuTextureCache&) = delete;
    GpuTextureCache& operator=(const GpuTextureCache&) = delete;

    /// Binds a texture and returns its OpenGL handle. If the texture is new or modified, uploads it
    /// first.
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
