#pragma once

#include <vector>

#include "base/Event.h"
#include "host/objects/Component.h"
#include "host/render/Color.h"
#include "host/render/Sprite.h"

namespace ruvo::host {

/// The emission, appearance and movement settings for one kind of particle.
struct ParticleKind {
    /// The limits for a random value.
    struct Range {
        float least = 0, most = 0;
        static constexpr auto fields =
            Fields(Field("least", &Range::least), Field("most", &Range::most));
    };

    SpritePtr sprite;
    /// Each particle picks a colour at random.
    std::vector<Color> colors;
    /// The number of particles emitted at the start of each cycle.
    int32_t burst = 0;
    /// The number of particles emitted per second.
    float rate = 0;
    /// The lifetime of a particle.
    Range seconds{0.5f, 0.5f};
    /// The distance that a particle travels during its lifetime.
    Range distance;
    /// The deceleration, from 0 (constant speed) to 1 (at rest at the end of the lifetime).
    float slowing = 1;
    /// The half-angle of the emission cone around the object's z axis, in degrees. 180 emits in all
    /// directions. If null, particles spread in the x-y plane.
    std::optional<float> cone;
    /// The radius within which particles are emitted.
    float room = 0;
    /// An additional displacement that accelerates over the lifetime, e.g. for falling.
    Vector3 drift{0};
    /// If true, emitted particles don't follow the object.
    bool stays = false;
    /// The blend mode, from 0 (normal) to 1 (additive).
    float glow = 0;
    /// If true, particles have no depth offset. The offset prevents objects that are only slightly
    /// in front from hiding them.
    bool behind = false;
    /// The sizes at the start and end of the lifetime. Particles also fade out.
    float startSize = 20;
    float endSize = 20;
    /// The rotation over the lifetime, in degrees. The direction is random.
    float turn = 0;

    static constexpr auto fields =
        Fields(Field("sprite", &ParticleKind::sprite), Field("colors", &ParticleKind::colors),
               Field("burst", &ParticleKind::burst), Field("rate", &ParticleKind::rate),
               Field("seconds", &ParticleKind::seconds), Field("distance", &ParticleKind::distance),
               Field("slowing", &ParticleKind::slowing), Field("cone", &ParticleKind::cone),
               Field("room", &ParticleKind::room), Field("drift", &ParticleKind::drift),
               Field("stays", &ParticleKind::stays), Field("glow", &ParticleKind::glow),
               Field("behind", &ParticleKind::behind), Field("startSize", &ParticleKind::startSize),
               Field("endSize", &ParticleKind::endSize), Field("turn", &ParticleKind::turn));
};

/// A particle system. `ParticleImage` draws it on a canvas, and `ParticleRenderer` in the world.
class Particles : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    /// Starts emitting, or resumes after `Pause`.
    void Play();
    /// Freezes all particles until `Play` is called.
    void Pause() { isPaused = true; }
    /// Emits `count` particles of every kind immediately, even if the system isn't playing.
    void Emit(int32_t count);
    /// Stops emitting. Existing particles remain until the end of their lifetime.
    void StopEmitting() { isEmitting = isPaused = false; }
    bool IsEmitting() const { return isEmitting; }
    /// True if the system isn't emitting and no particles are left.
    bool IsStopped() const { return !isEmitting && liveParticles.empty(); }
    /// The length of an emission cycle in seconds.
    float Duration() const { return duration; }
    bool Loops() const { return loop; }
    /// Sets the tint of newly emitted particles.
    void SetStartColor(Color value) { startColor = value; }
    /// Replaces the sprites of all kinds.
    void SetSprite(const SpritePtr& sprite) {
        for (ParticleKind& kind : kinds) kind.sprite = sprite;
    }

    struct Particle {
        uint32_t kind = 0;
        float age = 0, seconds = 1;
        Vector3 start{0}, path{0}, drift{0};
        float rotation = 0;
        /// The object's scale, copied for particles that don't follow it.
        float scale = 1;
        float fullAlpha = 1;

        // The current appearance. With `ParticleKind::stays`, the position is in world space,
        // otherwise in the object's local space.
        Vector3 position{0};
        float size = 0, angle = 0;
        Color color;
    };
    const std::vector<Particle>& LiveParticles() const { return liveParticles; }
    const std::vector<ParticleKind>& Kinds() const { return kinds; }
    /// Raised when the particles have to be redrawn.
    Event<> Changed;
    /// Raised with the object that a particle has hit. The particle is then removed.
    Event<Node&> Collided;

private:
    void Update();
    void Emit(float seconds);
    void Add(uint32_t kind);
    /// Returns true and raises `Collided` if the particle has hit a collider on its way from
    /// `before`.
    bool Collide(const Particle& particle, Vector3 before);

    float duration = 1;
    bool loop = false;
    bool playsAtOnce = false;
    bool collides = false;
    Color startColor;
    std::vector<ParticleKind> kinds;

    bool isEmitting = false, isPaused = false;
    /// Seconds since emitting started, and the number of particles of each kind emitted since then.
    double time = 0;
    std::vector<int64_t> emittedCounts;
    std::vector<Particle> liveParticles;
    float direction = 0;
    Subscription particlePhase;

public:
    static constexpr auto fields = Fields(
        Field("duration", &Particles::duration), Field("loop", &Particles::loop),
        Field("playsAtOnce", &Particles::playsAtOnce), Field("collides", &Particles::collides),
        Field("startColor", &Particles::startColor), Field("kinds", &Particles::kinds));
};

}  // namespace ruvo::host
