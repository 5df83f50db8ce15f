#pragma once

#include "host/render/CameraEffects.h"
#include "host/render/World.h"
#include "host/window/Graphics.h"

namespace ruvo::host {

/// Renders the 3D world with OpenGL ES 3. Requires a current GL context for its entire lifetime.
class WorldPainter {
public:
    /// Without a GPU, omits fine meshes, outlines and anti-aliasing, unless `fullDetail` is true.
    WorldPainter(UploadedTextures& textures, bool fullDetail);
    ~WorldPainter();
    WorldPainter(const WorldPainter&) = delete;
    WorldPainter& operator=(const WorldPainter&) = delete;

    /// Draws a camera's view to its part of the screen or to its render target.
    void Draw(const Camera& camera);

private:
    struct UploadedModel {
        std::weak_ptr<const Model> model;
        uint32_t vertexArray = 0;
        std::array<uint32_t, 2> buffers{};
        int solidCount = 0, paintedCount = 0, count = 0;
    };
    /// A render pass for a model. `Bare` draws the surface without paint, `Paint` only the paint,
    /// `Painted` both, and `Clear` the transparent parts.
    enum class Pass { Depth, Outline, Bare, Paint, Painted, Clear };

    /// Everything that affects a camera's image, apart from the objects in it.
    struct View {
        const Camera* camera = nullptr;
        glm::ivec2 size{0};
        Matrix projection{0};
        std::optional<SkyLight> light{};
        bool hasSky = false;
        Color background{};

        bool operator==(const View&) const = default;
    };

    void Redraw(const View& view, const WorldDrawList& list);
    void EnsureFrameBuffers(glm::ivec2 size);
    void DeleteFrameBuffers();
    void SetViewUniforms(const View& view);
    static void Free(const UploadedModel& uploaded);
    void RemoveUnused();
    const UploadedModel& Upload(const ModelPtr& model);
    void Draw(const WorldDrawList::Solid& solid, std::initializer_list<Pass> passes);
    void DrawSky(const SkyLight& sky, const Camera& camera);
    void DrawShadows(const std::vector<WorldDrawList::Shadow>& shadows, const Matrix& projection);
    void DrawQuads(const std::vector<WorldDrawList::Quad>& quads, const View& view);
    void Composite(const Camera& camera, glm::ivec2 size, bool coversAll);
    /// Draws the finished image to the current frame buffer.
    void DrawImage(glm::ivec2 size, bool isUpsideDown);
    /// Makes a texture the render target.
    void SetRenderTarget(const TexturePtr& texture, glm::ivec2 size);
    void SetEffects(const Camera& camera);
    /// Returns the camera's depth of field effect, or null if the entire image is sharp.
    const DepthOfField* FindDepthOfField(const Camera& camera) const;

    UploadedTextures& textures;
    const bool hasFullDetail;
    /// The default mask for transitions that don't have one.
    const TexturePtr greyTexture;
    ShaderProgram modelProgram, landProgram, skyProgram, shadowProgram, quadProgram,
        compositeProgram;
    std::unordered_map<uint64_t, UploadedModel> models;
    uint32_t emptyVertexArray = 0, quadVertexArray = 0, quadVertexBuffer = 0;

    /// The width of the next outline in clip space (x, y), and its strength (z).
    Vector3 outline{0};

    /// The frame buffers and their size. The world is drawn to `multisampledFrame`, which is
    /// anti-aliased, then copied to `frame` and from there to the screen.
    glm::ivec2 frameBufferSize{0};
    uint32_t multisampledFrame = 0, multisampledColors = 0, multisampledDepths = 0;
    uint32_t frame = 0, colors = 0, depths = 0, textureFrameBuffer = 0;

    /// The inputs of the last image, which is reused until they change.
    View drawnView;
    WorldDrawList drawnList;
};

}  // namespace ruvo::host
