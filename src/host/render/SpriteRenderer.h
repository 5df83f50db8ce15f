#pragma once

#include "host/render/Atlas.h"
#include "host/render/World.h"

namespace ruvo::host {

/// Creates a textured quad in the world. `right` and `up` are the vectors from its centre to its
/// right and upper edges. `glow` ranges from 0 (normal blending) to 1 (additive blending).
WorldDrawList::Quad MakeQuad(const Atlas::Region& region, Vector3 center, Vector3 right, Vector3 up,
                             Color color, float glow, float distance);

/// Renders a sprite in the world.
class SpriteRenderer final : public Renderable {
public:
    void Show(const Camera& camera, WorldDrawList& list) const override;

    void SetSprite(SpritePtr value) { sprite = std::move(value); }

private:
    SpritePtr sprite;
    /// The width and height in local units.
    Vector2 size{1};
    /// If true, the sprite always faces the camera. If false, it lies in the object's xy plane.
    bool isBillboard = false;
    float glow = 0;

public:
    static constexpr auto fields =
        Fields(Field("sprite", &SpriteRenderer::sprite), Field("size", &SpriteRenderer::size),
               Field("facesCamera", &SpriteRenderer::isBillboard),
               Field("glow", &SpriteRenderer::glow), Renderable::fields);
};

}  // namespace ruvo::host
