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
    const Matrix worldMatrix = GetNode().transform.WorldMatrix();
    const float scale = glm::length(Vector3(worldMatrix[0]));
    const Quaternion rotation = camera.GetNode().transform.WorldRotation();
    const Vector3 right = rotation * Vector3(1, 0, 0), up = rotation * Vector3(0, 1, 0);
    for (const Particles::Particle& particle : particles.LiveParticles()) {
        const ParticleKind& kind = particles.Kinds()[particle.kind];
        if (!kind.sprite) continue;
        const Vector3 center = kind.isWorldSpace
                                   ? particle.position
                                   : Vector3(worldMatrix * Vector4(particle.position, 1));
        const float angle = glm::radians(particle.angle),
                    halfSize = particle.size * (kind.isWorldSpace ? 1 : scale) / 2;
        constexpr Vector2 pixels(96);
        list.quads.push_back(MakeQuad(Service<Atlas>().Get(*kind.sprite, pixels), center,
                                      (right * std::cos(angle) + up * std::sin(angle)) * halfSize,
                                      (up * std::cos(angle) - right * std::sin(angle)) * halfSize,
                                      particle.color * material.color, kind.additiveBlend,
                                      camera.GetDepth(center)));
        if (!kind.isDepthBiasDisabled) continue;
        for (auto& corner : list.quads.back().corners) corner.depthBias = 0;
    }
}

}  // namespace ruvo::host
