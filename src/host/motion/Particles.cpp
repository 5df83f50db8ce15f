#include "host/motion/Particles.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>
#include <numbers>
#include <utility>

#include "base/Services.h"
#include "host/Application.h"
#include "host/Random.h"
#include "host/motion/Physics.h"
#include "host/objects/Node.h"
#include "host/time/Clock.h"
#include "host/time/Ease.h"

namespace ruvo::host {

namespace {

float PickRandom(const ParticleKind::Range& range) {
    return Service<Random>().Range(range.min, range.max);
}

void UpdateParticle(Particles::Particle& particle, const ParticleKind& kind, float seconds) {
    particle.age += seconds;
    const float progress = std::min(particle.age / particle.seconds, 1.0f);
    const float eased = std::lerp(progress, Evaluate(Ease::OutQuad, progress), kind.deceleration);
    particle.position =
        particle.start + particle.path * eased + particle.drift * (progress * progress);
    particle.size = (kind.startSize + (kind.endSize - kind.startSize) * eased) * particle.scale;
    particle.angle = particle.rotation * eased;
    particle.color.a = particle.initialAlpha * (1 - progress * progress);
}

}  // namespace

void Particles::OnEnabled() {
    updateSubscription =
        Application::Current().Subscribe(FramePhase::Particles, [this] { Update(); });
    if (playsOnEnable) Play();
}

void Particles::OnDisabled() {
    updateSubscription = {};
    isEmitting = false;
    liveParticles.clear();
    Changed();
}

void Particles::Play() {
    const bool isResuming = std::exchange(isPaused, false) && !liveParticles.empty();
    if (isEmitting || isResuming) return;
    isEmitting = true;
    time = 0;
    emittedCounts.assign(kinds.size(), 0);
}

void Particles::Update() {
    if (isPaused || IsStopped()) return;
    const float seconds = Service<Clock>().DeltaTime();
    // Listeners of `Collided` may disable the component.
    std::vector<Particle> movedParticles = std::exchange(liveParticles, {});
    std::erase_if(movedParticles, [&](Particle& particle) {
        const Vector3 previousPosition = particle.position;
        UpdateParticle(particle, kinds[particle.kind], seconds);
        return particle.age >= particle.seconds ||
               (isCollisionEnabled && CheckCollision(particle, previousPosition));
    });
    if (!IsRunning()) return;
    liveParticles = std::move(movedParticles);
    if (isEmitting) Emit(seconds);
    Changed();
}

void Particles::Emit(float seconds) {
    time += seconds;
    const bool hasEnded = !isLooping && time >= duration;
    const double emissionTime = hasEnded ? duration : time;
    const double cycleCount =
        isLooping && duration > 0 ? std::floor(emissionTime / duration) + 1 : 1;
    for (uint32_t i = 0; i < kinds.size(); ++i) {
        const double dueCount =
            cycleCount * kinds[i].burstCount + std::floor(emissionTime * kinds[i].rate);
        for (; static_cast<double>(emittedCounts[i]) < dueCount; ++emittedCounts[i])
            SpawnParticle(i);
    }
    isEmitting = !hasEnded;
}

void Particles::Emit(int32_t count) {
    if (!IsRunning()) return;
    for (uint32_t i = 0; i < kinds.size(); ++i) {
        for (int32_t j = 0; j < count; ++j) SpawnParticle(i);
    }
}

bool Particles::CheckCollision(const Particle& particle, Vector3 previousPosition) {
    const Matrix toWorld =
        kinds[particle.kind].isWorldSpace ? Matrix(1) : GetNode().transform.WorldMatrix();
    const Vector3 start(toWorld * Vector4(previousPosition, 1));
    const Vector3 offset = Vector3(toWorld * Vector4(particle.position, 1)) - start;
    const float length = glm::length(offset);
    if (length == 0) return false;
    std::array<RaycastHit, 8> hits;
    for (const RaycastHit& hit :
         Service<Physics>().Raycast({start, offset / length}, hits, length)) {
        if (hit.collider->isTrigger) continue;
        Collided(hit.collider->GetNode());
        return true;
    }
    return false;
}

void Particles::SpawnParticle(uint32_t index) {
    const ParticleKind& kind = kinds[index];
    auto& random = Service<Random>();
    Particle particle;
    particle.kind = index;
    particle.seconds = std::max(PickRandom(kind.seconds), 0.01f);
    // Rotating by the golden angle distributes any number of directions evenly.
    constexpr float goldenAngle = 2.399963f;
    direction = std::fmod(direction + goldenAngle, 2 * std::numbers::pi_v<float>);
    Vector3 particleDirection(std::sin(direction), std::cos(direction), 0);
    if (kind.coneHalfAngle) {
        const float minForward = std::cos(glm::radians(*kind.coneHalfAngle)),
                    forward = random.Range(minForward, 1);
        particleDirection = particleDirection * std::sqrt(std::max(1 - forward * forward, 0.0f)) +
                            Vector3(0, 0, forward);
    }
    particle.path = particleDirection * PickRandom(kind.distance);
    particle.start = particleDirection * random.Range(0, kind.spawnRadius);
    particle.drift = kind.drift;
    if (kind.isWorldSpace) {
        const Matrix toWorld = GetNode().transform.WorldMatrix();
        particle.path = Vector3(toWorld * Vector4(particle.path, 0));
        particle.start = Vector3(toWorld * Vector4(particle.start, 1));
        particle.scale = glm::length(Vector3(toWorld[0]));
        particle.drift *= particle.scale;
    }
    particle.rotation = random.Index(2) == 0 ? kind.rotation : -kind.rotation;
    if (!kind.colors.empty()) {
        particle.color = kind.colors[random.Index(static_cast<int32_t>(kind.colors.size()))];
    }
    particle.color = particle.color * startColor;
    particle.initialAlpha = particle.color.a;
    UpdateParticle(particle, kind, 0);
    liveParticles.push_back(particle);
}

}  // namespace ruvo::host
