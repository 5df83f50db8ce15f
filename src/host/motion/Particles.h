#pragma once

#include <vector>

#include "base/Event.h"
#include "host/objects/Component.h"
#include "host/render/Color.h"
#include "host/render/Sprite.h"

namespace ruvo::host {

/// Emission, appearance and movement settings for one kind of particle. All particles fade out over
/// their lifetime.
struct ParticleKind {
    /// A range to pick random values from.
    struct Range {
        float min = 0, max = 0;
        static constexpr auto fields =
            Fields(Field("least", &Range::min), Field("most", &Range::max));
    };

    SpritePtr sprite;
    /// The possible colours. Each particle picks one at random.
    std::vector<Color> colors;
    /// Particles emitted at the start of each cycle.
    int32_t burstCount = 0;
    /// Particles emitted per second.
    float rate = 0;
    /// Particle lifetime in seconds.
    Range seconds{0.5f, 0.5f};
    /// The distance that a particle travels over its lifetime.
    Range distance;
    /// The deceleration, from 0 (constant speed) to 1 (at rest at the end of the lifetime).
    float deceleration = 1;
    /// The half-angle of the emission cone in degrees. The cone points along the object's z axis.
    /// 180 emits in all directions. If not set, particles are emitted in the xy plane.
    std::optional<float> coneHalfAngle;
    /// The radius within which particles are spawned.
    float spawnRadius = 0;
    /// Additional displacement over a particle's lifetime, e.g. due to gravity. Grows with the
    /// square of the particle's age. Uses the world's axes if `isWorldSpace` is true.
    Vector3 drift{0};
    /// Whether to simulate particles in world space, so that they don't follow the object once
    /// emitted. Not supported on canvases.
    bool isWorldSpace = false;
    /// The blend mode, from 0 (normal) to 1 (additive). Ignored on canvases.
    float additiveBlend = 0;
    /// Whether to disable the depth bias, which prevents particles from being hidden by objects
    /// only slightly in front of them.
    bool isDepthBiasDisabled = false;
    /// Particle size at the start and end of its lifetime.
    float startSize = 20;
    float endSize = 20;
    /// Total rotation over a particle's lifetime, in degrees. The direction is random.
    float rotation = 0;

    static constexpr auto fields = Fields(
        Field("sprite", &ParticleKind::sprite), Field("colors", &ParticleKind::colors),
        Field("burst", &ParticleKind::burstCount), Field("rate", &ParticleKind::rate),
        Field("seconds", &ParticleKind::seconds), Field("distance", &ParticleKind::distance),
        Field("slowing", &ParticleKind::deceleration), Field("cone", &ParticleKind::coneHalfAngle),
        Field("room", &ParticleKind::spawnRadius), Field("drift", &ParticleKind::drift),
        Field("stays", &ParticleKind::isWorldSpace), Field("glow", &ParticleKind::additiveBlend),
        Field("behind", &ParticleKind::isDepthBiasDisabled),
        Field("startSize", &ParticleKind::startSize), Field("endSize", &ParticleKind::endSize),
        Field("turn", &ParticleKind::rotation));
};

/// A particle system, drawn on a canvas by `ParticleImage` or in the world by `ParticleRenderer`.
class Particles : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    /// Starts emitting, or resumes after `Pause`.
    void Play();
    /// Freezes all particles until `Play` or `StopEmitting` is called.
    void Pause() { isPaused = true; }
    /// Emits `count` particles of every kind immediately, even if the system isn't playing.
    void Emit(int32_t count);
    /// Stops emitting. Existing particles remain until the end of their lifetime.
    void StopEmitting() { isEmitting = isPaused = false; }
    bool IsEmitting() const { return isEmitting; }
    /// Returns true if the system isn't emitting and no particles are left.
    bool IsStopped() const { return !isEmitting && liveParticles.empty(); }
    /// Returns the length of an emission cycle in seconds.
    float Duration() const { return duration; }
    bool IsLooping() const { return isLooping; }
    /// Sets the tint for newly emitted particles.
    void SetStartColor(Color value) { startColor = value; }
    /// Sets the sprite of all particle kinds.
    void SetSprite(const SpritePtr& sprite) {
        for (ParticleKind& kind : kinds) kind.sprite = sprite;
    }

    struct Particle {
        uint32_t kind = 0;
        float age = 0, seconds = 1;
        Vector3 start{0}, path{0}, drift{0};
        float rotation = 0;
        /// The object's scale when the particle was spawned. Only used for world-space particles.
        float scale = 1;
        float initialAlpha = 1;

        // The current appearance. `position` is in world space if `ParticleKind::isWorldSpace` is
        // true, otherwise in the object's local space.
        Vector3 position{0};
        float size = 0, angle = 0;
        Color color;
    };
    const std::vector<Particle>& LiveParticles() const { return liveParticles; }
    const std::vector<ParticleKind>& Kinds() const { return kinds; }
    /// Raised when the particles need to be redrawn.
    Event<> Changed;
    /// Raised when a particle hits a collider, just before the particle is removed. Passes the
    /// collider's object.
    Event<Node&> Collided;

private:
    void Update();
    void Emit(float seconds);
    void SpawnParticle(uint32_t kind);
    /// Checks whether the particle hit a collider while moving from `previousPosition`. If so,
    /// raises `Collided` and returns true.
    bool CheckCollision(const Particle& particle, Vector3 previousPosition);

    float duration = 1;
    bool isLooping = false;
    bool playsOnEnable = false;
    bool isCollisionEnabled = false;
    Color startColor;
    std::vector<ParticleKind> kinds;

    bool isEmitting = false, isPaused = false;
    /// Seconds since emission started.
    double time = 0;
    /// Particles emitted since emission started, indexed by particle kind.
    std::vector<int64_t> emittedCounts;
    std::vector<Particle> liveParticles;
    float direction = 0;
    Subscription updateSubscription;

public:
    static constexpr auto fields =
        Fields(Field("duration", &Particles::duration), Field("loop", &Particles::isLooping),
               Field("playsAtOnce", &Particles::playsOnEnable),
               Field("collides", &Particles::isCollisionEnabled),
               Field("startColor", &Particles::startColor), Field("kinds", &Particles::kinds));
};

}  // namespace ruvo::host
