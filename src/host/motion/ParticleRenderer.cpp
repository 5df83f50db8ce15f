#include "host/motion/ParticleRenderer.h"

#include <cmath>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include "base/Services.h"
#include "host/render/SpriteRenderer.h"

namespace ruvo::host {

void ParticleRenderer::Show(const Camera& camera, WorldDrawList& list) const {
    const auto& particles = *GetNode().Get<Particles>();
    if (particles.LiveParticles().empty()) return;
    const Matrix place = GetNode().transform.WorldMatrix();
    const float scale = glm::length(Vector3(place[0]));
    const Quaternion rotation = camera.GetNode().transform.WorldRotation();
    const Vector3 right = rotation * Vector3(1, 0, 0), above = rotation * Vector3(0, 1, 0);
    for (const Particles::Particle& particle : particles.LiveParticles()) {
        const ParticleKind& kind = particles.Kinds()[particle.kind];
        if (!kind.sprite) continue;
        const Vector3 middle =
            kind.stays ? particle.position : Vector3(place * Vector4(particle.position, 1));
        const float angle = glm::radians(particle.angle),
                    half = particle.size * (kind.stays ? 1 : scale) / 2;
        constexpr Vector2 pixels(96);
        list.quads.push_back(MakeQuad(Service<Atlas>().Get(*kind.sprite, pixels), middle,
                                      (right * std::cos(angle) + above * std::sin(angle)) * half,
                                      (above * std::cos(angle) - right * std::sin(angle)) * half,
                                      particle.color * material.color, kind.glow,
                                      camera.DistanceTo(middle)));
        if (!kind.behind) continue;
        for (auto& corner : list.quads.back().corners) corner.depthOffset = 0;
    }
}

}  // namespace ruvo::host
