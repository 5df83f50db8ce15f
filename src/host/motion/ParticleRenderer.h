#pragma once

#include "host/motion/Particles.h"
#include "host/render/World.h"

namespace ruvo::host {

/// Draws its object's `Particles` as billboards in the 3D world. Particle sizes are in world units
/// and scale with the object.
class ParticleRenderer final : public Renderable {
public:
    using Requires = std::tuple<Particles>;

    void Show(const Camera& camera, WorldDrawList& list) const override;
};

}  // namespace ruvo::host
