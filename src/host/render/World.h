#pragma once

#include <span>
#include <string>
#include <vector>

#include "host/render/Camera.h"
#include "host/render/Sprite.h"
#include "host/sculpt/Model.h"

namespace ruvo::host {

/// The material of an object in the world. Each object has its own, so that it can fade
/// independently.
struct Material {
    enum class Shader { Solid, Transparent, Land };

    /// Solid models are opaque unless the colour's alpha is 0. Land is also solid, but evenly lit.
    /// Sprites ignore the shader and can always fade.
    Shader shader = Shader::Solid;
    /// Tints the object.
    Color color;
    /// The amount of white to blend in, from 0 to 1, e.g. when the object is hit.
    float flash = 0;
    /// The falloff of the rim light. Smaller values make it wider.
    float rimPower = 4;

    bool operator==(const Material&) const = default;
    static constexpr auto fields =
        Fields(Field("shader", &Material::shader), Field("color", &Material::color),
               Field("flash", &Material::flash), Field("rimPower", &Material::rimPower));
};

/// A camera's draw list: everything that it sees in the world, in drawing order.
struct WorldDrawList {
    struct Solid {
        ModelPtr model;
        Pose pose;
        Matrix transform{1};
        Material material;
        bool hasOutline = true;
        /// Vertices below this height are raised to it.
        float groundHeight = 0;
        /// The distance from the camera.
        float distance = 0;

        bool operator==(const Solid&) const = default;
    };
    /// A soft, round shadow on level ground.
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
        /// The distance by which the corner is moved towards the camera for the depth test.
        /// Prevents objects that are only slightly in front from hiding the image.
        float depthOffset = 0;

        bool operator==(const Corner&) const = default;
    };
    /// A textured quad in the world. The corners are listed in order around its edge.
    struct Quad {
        TexturePtr texture;
        std::array<Corner, 4> corners;
        float distance = 0;

        bool operator==(const Quad&) const = default;
    };

    std::vector<Solid> solids;
    std::vector<Shadow> shadows;
    /// Sorted from back to front, like `quads`.
    std::vector<Solid> transparent;
    std::vector<Quad> quads;
    /// True if `quads` contains a texture that may change at any time. The list is then redrawn in
    /// every frame.
    bool hasDynamicTexture = false;

    bool operator==(const WorldDrawList&) const = default;
    bool IsEmpty() const;
    void Clear();
};

/// The base class of components that are rendered in the world.
class Renderable : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    virtual void Show(const Camera& camera, WorldDrawList& list) const = 0;

    Material material;

    static constexpr auto fields = Fields(Field("material", &Renderable::material));
};

/// The sky and the lighting of a scene.
struct SkyLight {
    Color top{0.42f, 0.74f, 0.97f};
    Color low{0.86f, 0.96f, 0.99f};
    /// The increase in haze opacity per 10 units beyond `clear`. The haze has the colour `low`.
    float haze = 0.2f;
    /// The distance from the camera at which the haze starts.
    float clear = 14;
    /// Tints for sunlit surfaces, shaded surfaces and the rim light.
    Color sun{1, 1, 1}, shade{0.80f, 0.72f, 0.90f}, rim{0.30f, 0.30f, 0.34f};

    bool operator==(const SkyLight&) const = default;
    static constexpr auto fields = Fields(
        Field("top", &SkyLight::top), Field("low", &SkyLight::low), Field("haze", &SkyLight::haze),
        Field("clear", &SkyLight::clear), Field("sun", &SkyLight::sun),
        Field("shade", &SkyLight::shade), Field("rim", &SkyLight::rim));
};

/// Sets the sky and the lighting of its scene.
class Sky final : public Component, public SkyLight {
public:
    void OnEnabled() override;
    void OnDisabled() override;
};

/// The registry of everything that cameras can see.
class World {
public:
    /// Returns the camera's draw list. It is valid until the next call.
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
