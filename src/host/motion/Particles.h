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
    /// From the middle outwards, fast at first.
    Range distance;
    /// They grow or shrink from one size to the other, and fade.
    float startSize = 20;
    float endSize = 20;
    /// Degrees in their whole life, one way or the other.
    float turn = 0;

    static constexpr auto fields =
        Fields(Field("sprite", &ParticleKind::sprite), Field("colors", &ParticleKind::colors),
               Field("burst", &ParticleKind::burst), Field("rate", &ParticleKind::rate),
               Field("seconds", &ParticleKind::seconds), Field("distance", &ParticleKind::distance),
               Field("startSize", &ParticleKind::startSize),
               Field("endSize", &ParticleKind::endSize), Field("turn", &ParticleKind::turn));
};

/// Emits particles around its object. `ParticleImage` draws them on a canvas.
class Particles : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    void Play();
    /// No new ones come; those that live go on to their end.
    void StopEmitting() { isEmitting = false; }
    /// Nothing is emitted and none lives any more.
    bool IsStopped() const { return !isEmitting && living.empty(); }
    /// The seconds of one round of emitting.
    float Duration() const { return duration; }

    struct Particle {
        uint32_t kind = 0;
        float age = 0, seconds = 1;
        Vector2 path{0};
        float turn = 0;
        float fullAlpha = 1;

        // How it looks now.
        Vector2 position{0};
        float size = 0, angle = 0;
        Color color;
    };
    const std::vector<Particle>& Living() const { return living; }
    const std::vector<ParticleKind>& Kinds() const { return kinds; }
    /// They have moved.
    Event<> Changed;

private:
    void TakeTurn();
    void Emit(float seconds);
    void Add(uint32_t kind);

    float duration = 1;
    bool loop = false;
    std::vector<ParticleKind> kinds;

    bool isEmitting = false;
    /// Since the start of emitting, and how many of each kind have come in it.
    double time = 0;
    std::vector<int64_t> emitted;
    std::vector<Particle> living;
    float direction = 0;
    Subscription turn;

public:
    static constexpr auto fields =
        Fields(Field("duration", &Particles::duration), Field("loop", &Particles::loop),
               Field("kinds", &Particles::kinds));
};

}  // namespace ruvo::host
