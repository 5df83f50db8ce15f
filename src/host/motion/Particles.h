#pragma once

#include <vector>

#include "base/Event.h"
#include "host/objects/Component.h"
#include "host/render/Color.h"
#include "host/render/Sprite.h"

namespace ruvo::host {

/// One sort of particles: how many there are, how they look and where they fly.
struct ParticleKind {
    /// Between these, each particle picks its own value.
    struct Range {
        float least = 0, most = 0;
        static constexpr auto fields =
            Fields(Field("least", &Range::least), Field("most", &Range::most));
    };

    SpritePtr sprite;
    /// Each particle picks one.
    std::vector<Color> colors;
    /// All at once, at the start of every round.
    int32_t burst = 0;
    /// In each second.
    float rate = 0;
    Range seconds{0.5f, 0.5f};
    /// From the middle outwards.
    Range distance;
    /// How much faster they are at first, from 0 for an even speed to 1.
    float slowing = 1;
    /// In the world they fly around the object's z axis, up to this angle from it: 180 is in all
    /// directions. Without one they spread in a plane.
    std::optional<float> cone;
    /// They begin up to this far from the middle.
    float room = 0;
    /// Where their whole life carries them besides, such as down.
    Vector3 drift{0};
    /// They stay where they came to the world when the object moves on.
    bool stays = false;
    /// From 0 to 1: how much of them is light, which hides nothing behind it.
    float glow = 0;
    /// Whatever stands before them hides them, however near it is.
    bool behind = false;
    /// They grow or shrink from one size to the other, and fade.
    float startSize = 20;
    float endSize = 20;
    /// Degrees in their whole life, one way or the other.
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

/// Emits particles around its object. `ParticleImage` draws them on a canvas, `ParticleRenderer` in
/// the world.
class Particles : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    /// Begins anew, or goes on after a pause.
    void Play();
    /// All stand still.
    void Pause() { isPaused = true; }
    /// Some more at once of every kind, whether it plays or not.
    void Emit(int32_t count);
    /// No new ones come; those that live go on to their end.
    void StopEmitting() { isEmitting = isPaused = false; }
    bool IsEmitting() const { return isEmitting; }
    /// Nothing is emitted and none lives any more.
    bool IsStopped() const { return !isEmitting && living.empty(); }
    /// The seconds of one round of emitting.
    float Duration() const { return duration; }
    bool Loops() const { return loop; }
    /// Tints those that come from now on.
    void SetStartColor(Color value) { startColor = value; }
    /// All look like this, of whatever kind they are.
    void SetSprite(const SpritePtr& sprite) {
        for (ParticleKind& kind : kinds) kind.sprite = sprite;
    }

    struct Particle {
        uint32_t kind = 0;
        float age = 0, seconds = 1;
        Vector3 start{0}, path{0}, drift{0};
        float turn = 0;
        /// That of the object for those that stay, since they no longer follow it.
        float scale = 1;
        float fullAlpha = 1;

        // How it looks now. Those that stay have their place in the world, others in the object's
        // space.
        Vector3 position{0};
        float size = 0, angle = 0;
        Color color;
    };
    const std::vector<Particle>& Living() const { return living; }
    const std::vector<ParticleKind>& Kinds() const { return kinds; }
    /// They have moved.
    Event<> Changed;
    /// One has flown into this object, and is gone.
    Event<Node&> Collided;

private:
    void TakeTurn();
    void Emit(float seconds);
    void Add(uint32_t kind);
    /// Whether something is in the way from one place to the other. `Collided` tells of it.
    bool Collide(const Particle& particle, Vector3 before);

    float duration = 1;
    bool loop = false;
    bool playsAtOnce = false;
    bool collides = false;
    Color startColor;
    std::vector<ParticleKind> kinds;

    bool isEmitting = false, isPaused = false;
    /// Since the start of emitting, and how many of each kind have come in it.
    double time = 0;
    std::vector<int64_t> emitted;
    std::vector<Particle> living;
    float direction = 0;
    Subscription turn;

public:
    static constexpr auto fields = Fields(
        Field("duration", &Particles::duration), Field("loop", &Particles::loop),
        Field("playsAtOnce", &Particles::playsAtOnce), Field("collides", &Particles::collides),
        Field("startColor", &Particles::startColor), Field("kinds", &Particles::kinds));
};

}  // namespace ruvo::host
