#pragma once

#include <unordered_map>

#include "battle/presentation/RangedAttackObjects.h"
#include "core/SingletonBehaviour.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

/// Owns what flies, strikes and beams, and lends it out, the one that came back first first.
class RangedObjectMgr : public SingletonBehaviour<RangedObjectMgr> {
public:
    void PreloadObject(int32_t id);
    /// Sends one on its way after a delay, from the next frame on. The callback runs at every hit,
    /// and once when the object ends without one. None when there is no such object.
    baseRangedAttackObject* FireRangedObject(const RuvoAnimStaticData& row,
                                             const LocatorObjectPair& pair, CharacterBody& attacker,
                                             CharacterBody& target,
                                             OnRangedObjectHitCallback callback, float delay);
    void Return(int32_t id, baseRangedAttackObject& object);
    /// What is on its way disappears and hits nobody.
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
