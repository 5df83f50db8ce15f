#pragma once

#include "host/render/CameraEffects.h"
#include "host/render/World.h"
#include "host/window/Graphics.h"

namespace ruvo::host {

/// Renders the 3D world with OpenGL ES 3. Requires a current GL context throughout its lifetime.
class WorldRenderer {
public:
    /// Reduces the level of detail if there is no GPU, unless `forceFullDetail` is true.
    WorldRenderer(GpuTextureCache& textures, bool forceFullDetail);
    ~WorldRenderer();
    WorldRenderer(const WorldRenderer&) = delete;
    WorldRenderer& operator=(const WorldRenderer&) = delete;

    /// Renders a camera's view to its viewport or render target.
    void Draw(const Camera& camera);

private:
    struct UploadedModel {
        std::weak_ptr<const Model> model;
        uint32_t vertexArray = 0;
        std::array<uint32_t, 2> buffers{};
        int opaqueIndexEnd = 0, paintIndexEnd = 0, count = 0;
    };
    /// The render passes for models. `Surface` draws the opaque parts without paint, `Paint` draws
    /// only the paint, `PaintedSurface` draws both, and `Clear` draws the transparent parts.
    enum class Pass { Depth, Outline, Surface, Paint, PaintedSurface, Clear };

    /// A camera and the settings for rendering its view.
    struct View {
        const Camera* camera = nullptr;
        glm::ivec2 size{0};
        Matrix projection{0};
        std::optional<SkySettings> skySettings{};
        bool hasSky = false;
        Color background{};

        bool operator==(const View&) const = default;
    };

    void Redraw(const View& view, const WorldDrawList& list);
    void EnsureFrameBuffers(glm::ivec2 size);
    void DeleteFrameBuffers();
    void SetViewUniforms(const View& view);
    static void DeleteBuffers(const UploadedModel& uploaded);
    void RemoveUnusedModels();
    const UploadedModel& GetUploadedModel(const ModelPtr& model);
    void Draw(const WorldDrawList::ModelInstance& instance, std::initializer_list<Pass> passes);
    void DrawSky(const SkySettings& sky, const Camera& camera);
    void DrawShadows(const std::vector<WorldDrawList::Shadow>& shadows, const Matrix& projection);
    void DrawQuads(const std::vector<WorldDrawList::Quad>& quads, const View& view);
    void Composite(const Camera& camera, glm::ivec2 size, bool isOpaque);
    /// Draws the rendered image to the bound framebuffer.
    void DrawImage(glm::ivec2 size, bool isFlipped);
    /// Binds a texture as the render target.
    void SetRenderTarget(const TexturePtr& texture, glm::ivec2 size);
    void SetEffectUniforms(const Camera& camera);
    /// Returns the camera's depth of field effect, or null if the entire image is in focus.
    const DepthOfField* FindDepthOfField(const Camera& camera) const;

    GpuTextureCache& textures;
    const bool hasFullDetail;
    /// The default transition mask.
    const TexturePtr defaultMask;
    ShaderProgram modelProgram, landProgram, skyProgram, shadowProgram, quadProgram,
        compositeProgram;
    std::unordered_map<uint64_t, UploadedModel> models;
    uint32_t emptyVertexArray = 0, quadVertexArray = 0, quadVertexBuffer = 0;

    /// The shader's `outline` uniform: width in normalised device coordinates (x, y), opacity (z).
    Vector3 outlineUniform{0};

    /// The size of the framebuffers, in pixels.
    glm::ivec2 frameBufferSize{0};
    uint32_t multisampleFrameBuffer = 0, multisampleColorBuffer = 0, multisampleDepthBuffer = 0;
    uint32_t resolvedFrameBuffer = 0, colorTexture = 0, depthTexture = 0, textureFrameBuffer = 0;

    /// The inputs of the last rendered image. The image is reused until they change.
    View lastView;
    WorldDrawList lastDrawList;
};

}  // namespace ruvo::host
