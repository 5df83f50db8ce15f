#pragma once

#include "host/render/CameraEffects.h"
#include "host/render/World.h"
#include "host/window/Graphics.h"

namespace ruvo::host {

/// Draws the world before a camera with OpenGL ES 3. Needs a current context for all its life.
class WorldPainter {
public:
    /// Processors draw slowly, and get coarse meshes without outlines and smooth edges unless
    /// told to be `thorough`.
    WorldPainter(UploadedTextures& textures, bool thorough);
    ~WorldPainter();
    WorldPainter(const WorldPainter&) = delete;
    WorldPainter& operator=(const WorldPainter&) = delete;

    /// Lays what the camera sees over its part of the screen, or into its picture.
    void Draw(const Camera& camera);

private:
    struct UploadedModel {
        std::weak_ptr<const Model> model;
        uint32_t vertexArray = 0;
        std::array<uint32_t, 2> buffers{};
        int solidCount = 0, paintedCount = 0, count = 0;
    };
    /// Which part of a model is drawn, and how.
    enum class Pass { Depth, Outline, Bare, Paint, Painted, Clear };

    /// What a camera's picture depends on, besides the things in it.
    struct View {
        const Camera* camera = nullptr;
        glm::ivec2 size{0};
        Matrix projection{0};
        std::optional<SkyLight> light{};
        bool hasSky = false;
        Color background{};

        bool operator==(const View&) const = default;
    };

    void DrawAnew(const View& view, const WorldList& list);
    void MakeRoom(glm::ivec2 size);
    void FreeRoom();
    void ShowView(const View& view);
    static void Free(const UploadedModel& uploaded);
    void ForgetUnused();
    const UploadedModel& Upload(const ModelPtr& model);
    void Draw(const WorldList::Solid& solid, std::initializer_list<Pass> passes);
    void DrawSky(const SkyLight& sky, const Camera& camera);
    void DrawShadows(const std::vector<WorldList::Shadow>& shadows, const Matrix& projection);
    void DrawPictures(const std::vector<WorldList::Picture>& pictures, const View& view);
    void LayOver(const Camera& camera, glm::ivec2 size, bool coversAll);
    /// Draws what the room holds where the last frame buffer was bound.
    void Lay(glm::ivec2 size, bool isUpsideDown);
    /// What is drawn next goes into a texture.
    void DrawInto(const TexturePtr& texture, glm::ivec2 size);
    void SetEffects(const Camera& camera);
    /// None when all of the camera's picture is sharp.
    const DepthOfField* FocusOf(const Camera& camera) const;

    UploadedTextures& textures;
    const bool isThorough;
    /// In place of a mask.
    const TexturePtr grey;
    ShaderProgram modelProgram, landProgram, skyProgram, shadowProgram, pictureProgram, layProgram;
    std::unordered_map<uint64_t, UploadedModel> models;
    uint32_t plain = 0, pictureArray = 0, pictureBuffer = 0;

    /// The width of the next outline in shares of half the picture, and how dark it is.
    Vector3 outline{0};

    /// The world is drawn with smooth edges here, and then laid over the screen.
    glm::ivec2 room{0};
    uint32_t smoothFrame = 0, smoothColors = 0, smoothDepths = 0;
    uint32_t frame = 0, colors = 0, depths = 0, pictureFrame = 0;

    /// What was drawn last. As long as nothing of it moves, the picture is kept.
    View drawnView;
    WorldList drawnList;
};

}  // namespace ruvo::host
