#include "host/ui/ParticleImage.h"

#include <algorithm>
#include <cmath>
#include <glm/trigonometric.hpp>

#include "base/Services.h"

namespace ruvo::host {

void ParticleImage::OnCreated() {
    Listen(GetNode().Get<Particles>()->Changed, [this] { MarkDirty(); });
}

void ParticleImage::Build(MeshSet& meshes) {
    const auto& particles = *GetNode().Get<Particles>();
    for (const Particles::Particle& particle : particles.LiveParticles()) {
        const ParticleKind& kind = particles.Kinds()[particle.kind];
        Atlas::Region region;
        if (kind.sprite) {
            // All particles of a kind share one image, rendered at the largest size.
            const float largest = std::max(kind.startSize, kind.endSize) * PixelsPerUnit();
            region = Service<Atlas>().Get(*kind.sprite, Vector2(largest));
        }
        const float angle = glm::radians(particle.angle);
        const Vector2 across = Vector2(std::cos(angle), std::sin(angle)) * particle.size / 2.0f;
        const Vector2 up(-across.y, across.x);
        const uint32_t color = (particle.color * GetColor()).Pack();
        Mesh& mesh = meshes.GetMeshForTexture(region.texture);
        const auto corner = [&](float x, float y) {
            return mesh.Add({Vector2(particle.position) + across * x + up * y,
                             region.uv.PointAt({(x + 1) / 2, (y + 1) / 2}), color});
        };
        const uint32_t a = corner(-1, -1), b = corner(-1, 1), c = corner(1, 1), d = corner(1, -1);
        mesh.AddTriangle(a, b, c);
        mesh.AddTriangle(c, d, a);
    }
}

}  // namespace ruvo::host
