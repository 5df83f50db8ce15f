#include "battle/presentation/RangedObjectMgr.h"

#include <algorithm>

#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Battles.h"
#include "host/objects/Templates.h"

namespace ruvo {

namespace {

std::string GetTemplatePath(const EffectData& effect) {
    return "Prefab/effect/" + effect.effectName;
}

/// Returns the data for a ranged attack object. Returns null if the object or its template doesn't
/// exist.
const EffectData* FindEffect(int32_t id) {
    const EffectData* const effect = Service<StaticDataContainer>().GetEffectData().Find(id);
    if (!effect || effect->type == Def::RangedAttackType::none) return nullptr;
    return Service<host::Templates>().Exists(GetTemplatePath(*effect)) ? effect : nullptr;
}

baseRangedAttackObject& AddRangedAttackComponent(host::Node& node, Def::RangedAttackType type) {
    switch (type) {
        case Def::RangedAttackType::Teleport:
            return node.Add<TeleportRangedObject>();
        case Def::RangedAttackType::Laser:
            return node.Add<LaserRangedObject>();
        default:
            return node.Add<baseFlyingObject>();
    }
}

}  // namespace

void RangedObjectMgr::PreloadObject(int32_t id) {
    const EffectData* const effect = FindEffect(id);
    if (!effect) return;
    const auto [pool, isNew] = poolList.try_emplace(id);
    if (!isNew && !pool->second.empty()) return;
    for (int32_t i = 0; i < (isNew ? 3 : 1); ++i) pool->second.push_back(&CreateObject(*effect));
}

baseRangedAttackObject& RangedObjectMgr::CreateObject(const EffectData& effect) {
    host::Node& node = host::CreateFromTemplate(GetTemplatePath(effect), &GetNode());
    node.SetActive(false);
    auto* object = node.Get<baseRangedAttackObject>();
    if (!object) object = &AddRangedAttackComponent(node, effect.type);
    object->effectId = effect.id;
    object->Apply(effect);
    return *object;
}

baseRangedAttackObject* RangedObjectMgr::GetObject(int32_t id) {
    PreloadObject(id);
    const auto pool = poolList.find(id);
    if (pool == poolList.end()) return nullptr;
    baseRangedAttackObject* const object = pool->second.front().Get();
    pool->second.erase(pool->second.begin());
    return object;
}

baseRangedAttackObject* RangedObjectMgr::FireRangedObject(
    const RuvoAnimStaticData& animData, const LocatorObjectPair& pair, CharacterBody& attacker,
    CharacterBody& target, OnRangedObjectHitCallback callback, float delay) {
    baseRangedAttackObject* const object = GetObject(pair.objectId);
    if (!object) return nullptr;
    object->SetData(animData, attacker, target, std::move(callback));
    const bool atTarget = pair.objStartPoint == Def::SkillTargetPosition::Target;
    const host::Node& locator = (atTarget ? target : attacker).GetLocator(pair.locatorType);
    activeObjects.push_back(object);
    Start(PlayRangedObject(object, locator.transform.WorldPosition(), delay));
    return object;
}

host::Coroutine RangedObjectMgr::PlayRangedObject(host::Ref<baseRangedAttackObject> object,
                                                  Vector3 position, float delay) {
    co_await host::Seconds(delay);
    if (!object) co_return;
    host::Node& node = object->GetNode();
    node.SetActive(true);
    node.transform.SetWorldPosition(position);
    object->Play();
}

void RangedObjectMgr::Return(int32_t id, baseRangedAttackObject& object) {
    std::erase(activeObjects, &object);
    auto& pool = poolList[id];
    if (std::ranges::find(pool, &object) == pool.end()) pool.push_back(&object);
    object.GetNode().SetActive(false);
}

void RangedObjectMgr::ClearOnSceneObject() {
    for (const auto& object : std::exchange(activeObjects, {})) {
        if (!object) continue;
        object->Reset();
        object->GetNode().DestroyImmediate();
    }
}

void RangedObjectMgr::ClearPoolObject() {
    for (const auto& [id, pool] : std::exchange(poolList, {})) {
        for (const auto& object : pool) {
            if (object) object->GetNode().Destroy();
        }
    }
}

void RangedObjectMgr::OnInstanceDestroyed() {
    ClearOnSceneObject();
    ClearPoolObject();
}

}  // namespace ruvo
