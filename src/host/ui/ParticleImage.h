#pragma once

#include "host/motion/Particles.h"
#include "host/ui/Graphic.h"

namespace ruvo::host {

/// Draws the particles of its object on the canvas. Touches go through it.
class ParticleImage : public Graphic {
public:
    using Requires = std::tuple<RectTransform, Particles>;

    void OnCreated() override;
    bool Contains(Vector2) const override { return false; }

protected:
    void Build(Shapes& shapes) override;
    Snap GetSnap() const override { return Snap::None; }
};

}  // namespace ruvo::host
