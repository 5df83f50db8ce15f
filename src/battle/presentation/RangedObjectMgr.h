#pragma once

#include <unordered_map>

#include "battle/presentation/RangedAttackObjects.h"
#include "core/SingletonBehaviour.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

/// The pool of projectiles and other ranged attack objects.
class RangedObjectMgr : public SingletonBehaviour<RangedObjectMgr> {
public:
    void PreloadObject(int32_t id);
    /// Launches an object after `delay` seconds, in the next frame at the earliest. `callback` is
    /// called for every hit. An object that expires before reaching its target also counts as a
    /// hit. Returns null if the object doesn't exist.
    baseRangedAttackObject* FireRangedObject(const RuvoAnimStaticData& row,
                                             const LocatorObjectPair& pair, CharacterBody& attacker,
                                             CharacterBody& target,
                                             OnRangedObjectHitCallback callback, float delay);
    void Return(int32_t id, baseRangedAttackObject& object);
    /// Destroys all launched objects without triggering their hits.
    void ClearOnSceneObject();
    void ClearPoolObject();

    const std::vector<host::Ref<baseRangedAttackObject>>& OnSceneObjectList() const {
        return onSceneObjectList;
    }

    void OnInstanceDestroyed() override;

private:
    baseRangedAttackObject& CreateObject(const EffectData& effect);
    baseRangedAttackObject* GetObject(int32_t id);
    host::Routine PlayRangedObject(host::Ref<baseRangedAttackObject> object, Vector3 position,
                                   float delay);

    std::vector<host::Ref<baseRangedAttackObject>> onSceneObjectList;
    std::unordered_map<int32_t, std::vector<host::Ref<baseRangedAttackObject>>> poolList;
};

}  // namespace ruvo
