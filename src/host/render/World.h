#pragma once

#include <span>
#include <string>
#include <vector>

#include "host/render/Camera.h"
#include "host/render/Sprite.h"
#include "host/sculpt/Model.h"

namespace ruvo::host {

/// How one thing in the world looks. Each has its own, so that one can fade while another of the
/// same kind stays.
struct Material {
    enum class Shader { Solid, Transparent, Land };

    /// A solid model is there as a whole until the colour's alpha is 0. Land is solid and lies in
    /// even light. Pictures always fade.
    Shader shader = Shader::Solid;
    /// Tints it.
    Color color;
    /// From 0 to 1: covers it with white, as a hit does.
    float flash = 0;
    /// How quickly the light at its edges ends; a smaller power makes it wider.
    float rimPower = 4;

    bool operator==(const Material&) const = default;
    static constexpr auto fields =
        Fields(Field("shader", &Material::shader), Field("color", &Material::color),
               Field("flash", &Material::flash), Field("rimPower", &Material::rimPower));
};

/// What a camera sees in the world, in the order of drawing.
struct WorldList {
    struct Solid {
        ModelPtr model;
        Pose pose;
        Matrix place{1};
        Material material;
        bool hasOutline = true;
        /// No part of it comes below this height.
        float ground = 0;
        /// From the camera.
        float distance = 0;

        bool operator==(const Solid&) const = default;
    };
    /// Soft and round, on level ground.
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
        /// What stands before it by less than this doesn't hide it.
        float before = 0;

        bool operator==(const Corner&) const = default;
    };
    /// A picture in the world; its corners go round it.
    struct Picture {
        TexturePtr texture;
        std::array<Corner, 4> corners;
        float distance = 0;

        bool operator==(const Picture&) const = default;
    };

    std::vector<Solid> solids;
    std::vector<Shadow> shadows;
    /// The farthest first, as pictures are.
    std::vector<Solid> transparent;
    std::vector<Picture> pictures;
    /// A texture among the pictures may become another picture at any time.
    bool changesUnseen = false;

    bool operator==(const WorldList&) const = default;
    bool IsEmpty() const;
    void Clear();
};

/// Something that cameras see in the world.
class Visible : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    virtual void Show(const Camera& camera, WorldList& list) const = 0;

    Material material;

    static constexpr auto fields = Fields(Field("material", &Visible::material));
};

/// The light and colour of a scene, behind everything else.
struct SkyLight {
    Color top{0.42f, 0.74f, 0.97f};
    Color low{0.86f, 0.96f, 0.99f};
    /// How much of the low colour covers what is far away, from 0 to 1.
    float haze = 0.2f;
    /// Where haze begins.
    float clear = 14;
    /// Tints what stands in the sun, what is in the shade, and the light at the edges.
    Color sun{1, 1, 1}, shade{0.80f, 0.72f, 0.90f}, rim{0.30f, 0.30f, 0.34f};

    bool operator==(const SkyLight&) const = default;
    static constexpr auto fields = Fields(
        Field("top", &SkyLight::top), Field("low", &SkyLight::low), Field("haze", &SkyLight::haze),
        Field("clear", &SkyLight::clear), Field("sun", &SkyLight::sun),
        Field("shade", &SkyLight::shade), Field("rim", &SkyLight::rim));
};

/// Gives its scene a sky.
class Sky final : public Component, public SkyLight {
public:
    void OnEnabled() override;
    void OnDisabled() override;
};

/// All that stands before the cameras.
class World {
public:
    /// The list is the same one at each call.
    const WorldList& SeenBy(const Camera& camera);
    /// The one that came last, or none.
    const Sky* GetSky() const { return skies.empty() ? nullptr : skies.back(); }

    void Add(Visible& one) { all.push_back(&one); }
    void Remove(Visible& one) { std::erase(all, &one); }
    void Add(Sky& sky) { skies.push_back(&sky); }
    void Remove(Sky& sky) { std::erase(skies, &sky); }

private:
    std::vector<Visible*> all;
    std::vector<Sky*> skies;
    WorldList list;
};

}  // namespace ruvo::host

namespace ruvo {

template <>
inline constexpr std::array enumNames<host::Material::Shader> = {"solid", "transparent", "land"};

}  // namespace ruvo
