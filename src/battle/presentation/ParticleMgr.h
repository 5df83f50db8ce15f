#pragma once

#include <unordered_map>

#include "battle/presentation/BaseParticle.h"
#include "battle/presentation/CharacterBody.h"
#include "core/SingletonBehaviour.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

/// The pool of particle effects for a battle.
class ParticleMgr : public SingletonBehaviour<ParticleMgr> {
public:
    /// Creates `count` instances of an effect in advance. Does nothing if the effect already has a
    /// pool.
    void PreloadParticle(int32_t id, int32_t count);
    /// Plays an effect after `delay` seconds, in the next frame at the earliest. If `parent` isn't
    /// null, the effect follows it. Returns an empty handle if the effect doesn't exist.
    ParticleHandle PlaceParticle(int32_t id, Vector3 position, host::Node* parent, float delay);
    /// Plays the effects assigned to a skill animation event.
    std::vector<ParticleHandle> PlaceSkillParticle(const CharacterBody& character,
                                                   const RuvoAnimStaticData& row,
                                                   std::string_view eventKey);
    /// Stops all effects attached to `node` or its descendants. Must be called before `node` is
    /// destroyed.
    void StopAllBelow(const host::Node& node);

    /// Takes an effect from the pool, or creates one if the pool is empty. Returns null if the ID
    /// doesn't exist.
    BaseParticle* GetParticle(int32_t id);
    void ReturnToPool(BaseParticle& particle);

    void OnInstanceDestroyed() override;

private:
    BaseParticle* CreateNewParticle(int32_t id);
    host::Routine PlayParticle(Vector3 position, host::Ref<host::Node> parent, bool hasParent,
                               float delay, ParticleHandle particle);

    std::unordered_map<int32_t, std::vector<host::Ref<BaseParticle>>> particlePool;
};

}  // namespace ruvo
