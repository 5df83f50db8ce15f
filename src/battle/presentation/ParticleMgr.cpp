#include "battle/presentation/ParticleMgr.h"

#include <algorithm>

#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Battles.h"
#include "host/objects/Templates.h"

namespace ruvo {

void ParticleMgr::PreloadParticle(int32_t id, int32_t count) {
    const auto [pool, isNew] = particlePool.try_emplace(id);
    if (!isNew) return;
    for (int32_t i = 0; i < count; ++i) {
        if (BaseParticle* const particle = CreateNewParticle(id)) pool->second.push_back(particle);
    }
}

BaseParticle* ParticleMgr::CreateNewParticle(int32_t id) {
    const EffectData* const effect = Service<StaticDataContainer>().GetEffectData().Find(id);
    if (!effect || effect->effectName.empty()) return nullptr;
    const std::string path = "Prefab/Effect/" + effect->effectName;
    if (!Service<host::Templates>().Exists(path)) return nullptr;
    host::Node& node = host::CreateFromTemplate(path, &GetNode());
    node.SetActive(false);
    auto& particle = node.GetOrAdd<BaseParticle>();
    particle.effectId = id;
    return &particle;
}

BaseParticle* ParticleMgr::GetParticle(int32_t id) {
    auto& pool = particlePool[id];
    // Drops effects that have been destroyed.
    std::erase(pool, nullptr);
    BaseParticle* particle = nullptr;
    if (pool.empty()) {
        particle = CreateNewParticle(id);
    } else {
        particle = pool.back().Get();
        pool.pop_back();
    }
    if (particle) particle->stopChecked = false;
    return particle;
}

void ParticleMgr::ReturnToPool(BaseParticle& particle) {
    auto& pool = particlePool[particle.effectId];
    if (std::ranges::find(pool, &particle) != pool.end()) return;
    particle.stopChecked = true;
    ++particle.generation;
    host::Node& node = particle.GetNode();
    node.SetParent(&GetNode(), true);
    node.SetActive(false);
    particle.Reset();
    pool.push_back(&particle);
}

ParticleHandle ParticleMgr::PlaceParticle(int32_t id, Vector3 position, host::Node* parent,
                                          float delay) {
    BaseParticle* const particle = id < 1 ? nullptr : GetParticle(id);
    if (!particle) return {};
    const ParticleHandle handle(*particle);
    Start(PlayParticle(position, parent, parent != nullptr, delay, handle));
    return handle;
}

host::Coroutine ParticleMgr::PlayParticle(Vector3 position, host::Ref<host::Node> parent,
                                          bool hasParent, float delay, ParticleHandle particle) {
    co_await host::Seconds(delay);
    if (!particle) co_return;
    if (hasParent && !parent) {
        particle->Stop();
        co_return;
    }
    host::Node& node = particle->GetNode();
    node.transform.SetWorldPosition(position);
    if (parent) {
        node.SetParent(parent.Get(), true);
        node.transform.SetRotation({1, 0, 0, 0});
    }
    node.SetActive(true);
    particle->Play();
}

std::vector<ParticleHandle> ParticleMgr::PlaceSkillParticle(const CharacterBody& character,
                                                            const RuvoAnimStaticData& animData,
                                                            std::string_view eventKey) {
    std::vector<ParticleHandle> particles;
    const LocatorObjectPair& pair = animData.GetObjectPair(eventKey);
    if (pair.objType != Def::SkillObjectType::Effect) return particles;
    host::Node& locator = character.GetLocator(pair.locatorType);
    for (int32_t i = 0; i <= pair.loopCount; ++i) {
        const ParticleHandle particle =
            PlaceParticle(pair.objectId, locator.transform.WorldPosition(),
                          pair.setParent ? &locator : nullptr, static_cast<float>(i) * pair.delay);
        if (!particle) break;
        particle->GetNode().transform.SetWorldRotation(locator.transform.WorldRotation());
        particles.push_back(particle);
    }
    return particles;
}

void ParticleMgr::StopAllInChildren(const host::Node& node) {
    for (BaseParticle* const particle : node.GetAllInChildren<BaseParticle>()) particle->Stop();
}

void ParticleMgr::OnInstanceDestroyed() {
    for (const auto& [id, pool] : particlePool) {
        for (const auto& particle : pool) {
            if (particle) particle->GetNode().Destroy();
        }
    }
}

}  // namespace ruvo
