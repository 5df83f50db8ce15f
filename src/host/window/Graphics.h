#pragma once

#include <cstdint>
#include <unordered_map>

#include "host/render/Texture.h"

namespace ruvo::host {

/// A program for the graphics chip. Fails with what the driver says about the sources.
class ShaderProgram {
public:
    ShaderProgram(const char* vertexSource, const char* pixelSource);
    ~ShaderProgram();
    ShaderProgram(const ShaderProgram&) = delete;
    ShaderProgram& operator=(const ShaderProgram&) = delete;

    void Use() const;
    /// Where a value of the shaders is set.
    int Place(const char* name) const;

private:
    uint32_t handle;
};

/// The textures that the graphics chip holds.
class UploadedTextures {
public:
    UploadedTextures() = default;
    ~UploadedTextures();
    UploadedTextures(const UploadedTextures&) = delete;
    UploadedTextures& operator=(const UploadedTextures&) = delete;

    /// Brings what has changed of a texture to the chip, and makes it the one to draw with.
    uint32_t Bind(const TexturePtr& texture);
    void ForgetUnused();

private:
    struct Uploaded {
        std::weak_ptr<Texture> texture;
        uint32_t handle = 0;
        int width = 0, height = 0;
    };
    std::unordered_map<uint64_t, Uploaded> textures;
};

}  // namespace ruvo::host
