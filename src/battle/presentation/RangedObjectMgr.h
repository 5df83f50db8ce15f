#pragma once

#include <unordered_map>

#include "battle/presentation/RangedAttackObjects.h"
#include "core/SingletonBehaviour.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

/// Launches and pools projectiles and other ranged attack objects.
class RangedObjectMgr : public SingletonBehaviour<RangedObjectMgr> {
public:
    void PreloadObject(int32_t id);
    /// Launches an object after `delay` seconds, but no earlier than the next frame. Returns null
    /// if the object doesn't exist.
    ///
    /// Calls `callback` for every hit, and also if the object expires before it reaches its target.
    baseRangedAttackObject* FireRangedObject(const RuvoAnimStaticData& animData,
                                             const LocatorObjectPair& pair, CharacterBody& attacker,
                                             CharacterBody& target,
                                             OnRangedObjectHitCallback callback, float delay);
    void Return(int32_t id, baseRangedAttackObject& object);
    /// Destroys all launched objects without triggering their hits.
    void ClearOnSceneObject();
    void ClearPoolObject();

    const std::vector<host::Ref<baseRangedAttackObject>>& OnSceneObjectList() const {
        return activeObjects;
    }

    void OnInstanceDestroyed() override;

private:
    baseRangedAttackObject& CreateObject(const EffectData& effect);
    baseRangedAttackObject* GetObject(int32_t id);
    host::Coroutine PlayRangedObject(host::Ref<baseRangedAttackObject> object, Vector3 position,
                                     float delay);

    std::vector<host::Ref<baseRangedAttackObject>> activeObjects;
    std::unordered_map<int32_t, std::vector<host::Ref<baseRangedAttackObject>>> poolList;
};

}  // namespace ruvo
