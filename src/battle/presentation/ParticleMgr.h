#pragma once

#include <unordered_map>

#include "battle/presentation/BaseParticle.h"
#include "battle/presentation/CharacterBody.h"
#include "core/SingletonBehaviour.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

/// Owns the effects of a battle and lends them out, the one that came back last first.
class ParticleMgr : public SingletonBehaviour<ParticleMgr> {
public:
    /// Once for each effect.
    void PreloadParticle(int32_t id, int32_t count);
    /// Shows an effect after a delay, from the next frame on. With a parent it moves along. None
    /// when there is no such effect.
    ParticleHandle PlaceParticle(int32_t id, Vector3 position, host::Node* parent, float delay);
    /// What a skill animation shows at one of its events.
    std::vector<ParticleHandle> PlaceSkillParticle(const CharacterBody& character,
                                                   const RuvoAnimStaticData& row,
                                                   std::string_view eventKey);
    /// Stops the effects that move along with an object. Call it before that goes.
    void StopBelow(const host::Node& node);

    /// None when there is no such effect.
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
