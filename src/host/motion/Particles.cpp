#include "host/motion/Particles.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Services.h"
#include "host/Application.h"
#include "host/Random.h"
#include "host/time/Clock.h"
#include "host/time/Ease.h"

namespace ruvo::host {

namespace {

float Pick(const ParticleKind::Range& range) {
    return Service<Random>().Range(range.least, range.most);
}

void Age(Particles::Particle& particle, const ParticleKind& kind, float seconds) {
    particle.age += seconds;
    const float share = std::min(particle.age / particle.seconds, 1.0f);
    const float way = Evaluate(Ease::OutQuad, share);
    particle.position = particle.path * way;
    particle.size = kind.startSize + (kind.endSize - kind.startSize) * way;
    particle.angle = particle.turn * way;
    particle.color.a = particle.fullAlpha * (1 - share * share);
}

}  // namespace

void Particles::OnEnabled() {
    turn = Application::Current().During(FramePhase::Particles, [this] { TakeTurn(); });
}

void Particles::OnDisabled() {
    turn = {};
    isEmitting = false;
    living.clear();
    Changed();
}

void Particles::Play() {
    if (isEmitting) return;
    isEmitting = true;
    time = 0;
    emitted.assign(kinds.size(), 0);
}

void Particles::TakeTurn() {
    if (IsStopped()) return;
    const float seconds = Service<Clock>().DeltaTime();
    for (Particle& particle : living) Age(particle, kinds[particle.kind], seconds);
    std::erase_if(living, [](const auto& particle) { return particle.age >= particle.seconds; });
    if (isEmitting) Emit(seconds);
    Changed();
}

void Particles::Emit(float seconds) {
    time += seconds;
    const bool isOver = !loop && time >= duration;
    const double until = isOver ? duration : time;
    const double rounds = loop && duration > 0 ? std::floor(until / duration) + 1 : 1;
    for (uint32_t i = 0; i < kinds.size(); ++i) {
        const double due = rounds * kinds[i].burst + std::floor(until * kinds[i].rate);
        for (; static_cast<double>(emitted[i]) < due; ++emitted[i]) Add(i);
    }
    isEmitting = !isOver;
}

void Particles::Add(uint32_t index) {
    const ParticleKind& kind = kinds[index];
    auto& random = Service<Random>();
    Particle particle;
    particle.kind = index;
    particle.seconds = std::max(Pick(kind.seconds), 0.01f);
    // Steps of the golden angle leave no gaps, however many there are.
    constexpr float goldenAngle = 2.399963f;
    direction = std::fmod(direction + goldenAngle, 2 * std::numbers::pi_v<float>);
    particle.path = Vector2(std::sin(direction), std::cos(direction)) * Pick(kind.distance);
    particle.turn = random.Index(2) == 0 ? kind.turn : -kind.turn;
    if (!kind.colors.empty()) {
        particle.color = kind.colors[random.Index(static_cast<int32_t>(kind.colors.size()))];
    }
    particle.fullAlpha = particle.color.a;
    Age(particle, kind, 0);
    living.push_back(particle);
}

}  // namespace ruvo::host
