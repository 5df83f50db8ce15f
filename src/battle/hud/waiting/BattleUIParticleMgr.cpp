#include "battle/hud/waiting/BattleUIParticleMgr.h"

#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

BattleUIParticleBase* BattleUIParticleMgr::GetOrNewUIParticle(const BallUIHandler* ball,
                                                              std::string_view path) {
    const auto* const particleTemplate = GetAssetsUtils::GetAsset<BattleUIParticleBase>(path);
    if (!particleTemplate) return nullptr;
    BattleUIParticleBase& particle = pools[std::string(path)].Acquire(*particleTemplate, GetNode());
    particle.templatePath = path;
    particle.manager = this;
    if (ball) particle.SetImage(ball->GetImage());
    current.emplace_back(&particle);
    return &particle;
}

BattleUIParticleBase* BattleUIParticleMgr::PlaceBallParticle(const BallUIHandler& ball,
                                                             std::string_view path) {
    BattleUIParticleBase* const particle = GetOrNewUIParticle(&ball, path);
    if (!particle) return nullptr;
    const host::RectTransform& place = ball.GetImage().GetRectTransform();
    auto& rect = *host::RectTransform::Of(&particle->GetNode());
    rect.SetPivot(place.Pivot());
    rect.SetSizeDelta(place.Size());
    rect.GetNode().transform.SetWorldPosition(place.GetNode().transform.WorldPosition());
    return particle;
}

BattleUIParticleBase* BattleUIParticleMgr::PlaceBallParticle(const host::RectTransform& location,
                                                             std::string_view path) {
    BattleUIParticleBase* const particle = GetOrNewUIParticle(nullptr, path);
    if (!particle) return nullptr;
    particle->GetNode().transform.SetWorldPosition(location.GetNode().transform.WorldPosition());
    return particle;
}

void BattleUIParticleMgr::ReturnPool(BattleUIParticleBase& particle) {
    // Ignores effects that have already been returned.
    if (std::erase(current, &particle) == 0) return;
    pools[particle.templatePath].Release(particle);
}

void BattleUIParticleMgr::ReturnAllObject() {
    while (!current.empty()) ReturnPool(*current.back());
}

}  // namespace ruvo
