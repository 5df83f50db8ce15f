#pragma once

#include <span>
#include <string>
#include <vector>

#include "host/render/Camera.h"
#include "host/render/Sprite.h"
#include "host/sculpt/Model.h"

namespace ruvo::host {

/// The shader and colour settings of an object in the 3D world.
struct Material {
    enum class Shader { Opaque, Transparent, Ground };

    /// The shader for models. Sprites are always alpha-blended. `Opaque` ignores the colour's
    /// alpha, but hides the model if it is 0. `Ground` is also opaque, but evenly lit.
    Shader shader = Shader::Opaque;
    /// The tint, multiplied by the object's own colours.
    Color color;
    /// How far to blend the colours towards white, from 0 to 1, e.g. for a hit flash.
    float flashAmount = 0;
    /// The falloff of the rim light. Smaller values make the rim wider.
    float rimPower = 4;

    bool operator==(const Material&) const = default;
    static constexpr auto fields =
        Fields(Field("shader", &Material::shader), Field("color", &Material::color),
               Field("flash", &Material::flashAmount), Field("rimPower", &Material::rimPower));
};

/// The draw list for the 3D world: all objects that a camera renders, in draw order.
struct WorldDrawList {
    struct ModelInstance {
        ModelPtr model;
        Pose pose;
        Matrix transform{1};
        Material material;
        bool hasOutline = true;
        /// The height of the ground. Vertices below this height are clamped to it.
        float groundHeight = 0;
        /// The distance from the camera, which determines the draw order.
        float distance = 0;

        bool operator==(const ModelInstance&) const = default;
    };
    /// A blob shadow on level ground, with the radii `size`.
    struct Shadow {
        Vector3 center{0};
        Vector2 size{0};
        float strength = 0;

        bool operator==(const Shadow&) const = default;
    };
    struct Corner {
        Vector3 position{0};
        Vector2 uv{0};
        uint32_t color = 0xffffffff;
        /// The distance by which the corner is moved towards the camera for the depth test, so that
        /// objects slightly in front of a sprite don't hide it.
        float depthBias = 0;

        bool operator==(const Corner&) const = default;
    };
    /// A textured quad in the world. Its corners are listed in order around its perimeter.
    struct Quad {
        TexturePtr texture;
        std::array<Corner, 4> corners;
        float distance = 0;

        bool operator==(const Quad&) const = default;
    };

    std::vector<ModelInstance> opaqueModels;
    std::vector<Shadow> shadows;
    /// Models with the `Transparent` shader, sorted from back to front.
    std::vector<ModelInstance> transparentModels;
    std::vector<Quad> quads;
    /// Whether a quad's texture may change at any time. If true, the list must be redrawn every
    /// frame.
    bool hasDynamicTexture = false;

    bool operator==(const WorldDrawList&) const = default;
    bool IsEmpty() const;
    void Clear();
};

/// Base class for components that render an object in the world.
class Renderable : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    /// Adds the object to the camera's draw list, unless it is invisible.
    virtual void Show(const Camera& camera, WorldDrawList& list) const = 0;

    Material material;

    static constexpr auto fields = Fields(Field("material", &Renderable::material));
};

/// The sky and lighting settings of a scene.
struct SkySettings {
    Color topColor{0.42f, 0.74f, 0.97f};
    Color horizonColor{0.86f, 0.96f, 0.99f};
    /// The increase in haze opacity per 10 world units beyond the distance `clear`.
    float hazeDensity = 0.2f;
    /// The distance from the camera at which the haze starts, in world units.
    float clear = 14;
    /// The tints of sunlit surfaces, shaded surfaces and the rim light.
    Color sunColor{1, 1, 1}, shadeColor{0.80f, 0.72f, 0.90f}, rimColor{0.30f, 0.30f, 0.34f};

    bool operator==(const SkySettings&) const = default;
    static constexpr auto fields =
        Fields(Field("top", &SkySettings::topColor), Field("low", &SkySettings::horizonColor),
               Field("haze", &SkySettings::hazeDensity), Field("clear", &SkySettings::clear),
               Field("sun", &SkySettings::sunColor), Field("shade", &SkySettings::shadeColor),
               Field("rim", &SkySettings::rimColor));
};

/// The sky and lighting for all cameras. The most recently enabled component takes effect.
class Sky final : public Component, public SkySettings {
public:
    void OnEnabled() override;
    void OnDisabled() override;
};

/// The registry of enabled skies and renderable objects.
class World {
public:
    /// Returns the camera's draw list. The reference is valid until the next call.
    const WorldDrawList& GetDrawList(const Camera& camera);
    /// Returns the most recently enabled sky, or null.
    const Sky* GetSky() const { return skies.empty() ? nullptr : skies.back(); }

    void Add(Renderable& object) { renderables.push_back(&object); }
    void Remove(Renderable& object) { std::erase(renderables, &object); }
    void Add(Sky& sky) { skies.push_back(&sky); }
    void Remove(Sky& sky) { std::erase(skies, &sky); }

private:
    std::vector<Renderable*> renderables;
    std::vector<Sky*> skies;
    WorldDrawList list;
};

}  // namespace ruvo::host

namespace ruvo {

template <>
inline constexpr std::array enumNames<host::Material::Shader> = {"solid", "transparent", "land"};

}  // namespace ruvo
