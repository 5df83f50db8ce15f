#pragma once

#include <unordered_map>

#include "battle/presentation/BaseParticle.h"
#include "battle/presentation/CharacterBody.h"
#include "core/SingletonBehaviour.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

/// Plays and pools particle effects during a battle.
class ParticleMgr : public SingletonBehaviour<ParticleMgr> {
public:
    /// Creates a pool of `count` instances of an effect. Does nothing if the pool already exists.
    void PreloadParticle(int32_t id, int32_t count);
    /// Plays an effect after `delay` seconds, but no earlier than the next frame. If `parent` isn't
    /// null, the effect follows it. Returns an empty handle if the effect doesn't exist.
    ParticleHandle PlaceParticle(int32_t id, Vector3 position, host::Node* parent, float delay);
    /// Plays the effects that the attack's data specifies for an animation event.
    std::vector<ParticleHandle> PlaceSkillParticle(const CharacterBody& character,
                                                   const RuvoAnimStaticData& animData,
                                                   std::string_view eventKey);
    /// Stops all effects attached to `node` or its descendants. Must be called before `node` is
    /// destroyed, so that the effects return to their pools.
    void StopAllInChildren(const host::Node& node);

    /// Returns an effect from the pool, or a new one if the pool is empty. Returns null if the ID
    /// doesn't exist.
    BaseParticle* GetParticle(int32_t id);
    void ReturnToPool(BaseParticle& particle);

    void OnInstanceDestroyed() override;

private:
    BaseParticle* CreateNewParticle(int32_t id);
    host::Coroutine PlayParticle(Vector3 position, host::Ref<host::Node> parent, bool hasParent,
                                 float delay, ParticleHandle particle);

    std::unordered_map<int32_t, std::vector<host::Ref<BaseParticle>>> particlePool;
};

}  // namespace ruvo
