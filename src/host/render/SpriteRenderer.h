#pragma once

#include "host/render/Atlas.h"
#include "host/render/World.h"

namespace ruvo::host {

/// The corners of a picture around its middle; `across` and `up` are half its sides. Of what glows,
/// that share is light which hides nothing behind it.
WorldList::Picture MakePicture(const Atlas::Region& region, Vector3 middle, Vector3 across,
                               Vector3 up, Color color, float glow, float distance);

/// Shows a sprite in the world.
class SpriteRenderer final : public Visible {
public:
    void Show(const Camera& camera, WorldList& list) const override;

    void SetSprite(SpritePtr value) { sprite = std::move(value); }

private:
    SpritePtr sprite;
    /// Its width and height in the world.
    Vector2 size{1};
    /// It turns towards whoever looks; otherwise it stands in the object's x-y plane.
    bool facesCamera = false;
    float glow = 0;

public:
    static constexpr auto fields =
        Fields(Field("sprite", &SpriteRenderer::sprite), Field("size", &SpriteRenderer::size),
               Field("facesCamera", &SpriteRenderer::facesCamera),
               Field("glow", &SpriteRenderer::glow), Visible::fields);
};

}  // namespace ruvo::host
