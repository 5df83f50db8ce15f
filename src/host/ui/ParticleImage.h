#pragma once

#include "host/motion/Particles.h"
#include "host/ui/Graphic.h"

namespace ruvo::host {

/// Draws an object's particles on the canvas. Touches pass through them.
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
