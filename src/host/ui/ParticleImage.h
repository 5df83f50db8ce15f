#pragma once

#include "host/motion/Particles.h"
#include "host/ui/Graphic.h"

namespace ruvo::host {

/// Draws the object's `Particles` component on a canvas. Doesn't receive touch events.
class ParticleImage : public Graphic {
public:
    using Requires = std::tuple<RectTransform, Particles>;

    void OnCreated() override;
    bool Contains(Vector2) const override { return false; }

protected:
    void Build(MeshSet& meshes) override;
    PixelSnapping GetPixelSnapping() const override { return PixelSnapping::None; }
};

}  // namespace ruvo::host
