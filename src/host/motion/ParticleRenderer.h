#pragma once

#include "host/motion/Particles.h"
#include "host/render/World.h"

namespace ruvo::host {

/// Shows the particles of its object in the world, each turned to whoever looks. Their sizes are in
/// the world's units.
class ParticleRenderer final : public Visible {
public:
    using Requires = std::tuple<Particles>;

    void Show(const Camera& camera, WorldList& list) const override;
};

}  // namespace ruvo::host
