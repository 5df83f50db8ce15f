#pragma once

#include "host/render/Atlas.h"
#include "host/render/World.h"

namespace ruvo::host {

/// Creates a textured quad in the world. `middle` is its centre, and `across` and `up` are the
/// vectors from there to the right and upper edge. `glow` is the blend mode, from 0 (normal) to 1
/// (additive).
WorldDrawList::Quad MakeQuad(const Atlas::Region& region, Vector3 middle, Vector3 across,
                             Vector3 up, Color color, float glow, float distance);

/// Renders a sprite in the world.
class SpriteRenderer final : public Renderable {
public:
    void Show(const Camera& camera, WorldDrawList& list) const override;

    void SetSprite(SpritePtr value) { sprite = std::move(value); }

private:
    SpritePtr sprite;
    /// The width and height in the object's units.
    Vector2 size{1};
    /// If true, the sprite always faces the camera. Otherwise, it is in the object's x-y plane.
    bool facesCamera = false;
    float glow = 0;

public:
    static constexpr auto fields =
        Fields(Field("sprite", &SpriteRenderer::sprite), Field("size", &SpriteRenderer::size),
               Field("facesCamera", &SpriteRenderer::facesCamera),
               Field("glow", &SpriteRenderer::glow), Renderable::fields);
};

}  // namespace ruvo::host
