#include "battle/presentation/BattleEnv19.h"

#include <cmath>

#include "base/Numbers.h"
#include "base/Services.h"
#include "host/Random.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

float GetX(const host::Component& component) {
    return component.GetNode().transform.Position().x;
}

}  // namespace

void BattleEnv19Side::OnCreated() {
    directionSign = endPoint->transform.Position().x < 0 ? -1 : 1;
}

void BattleEnv19Side::OnFrame() {
    if (playing) MoveObjs();
}

void BattleEnv19Side::InsertObj(BattleEnv19Template& prop) {
    const float x = GetPosX();
    host::Node& node = prop.GetNode();
    node.SetParent(&GetNode());
    node.transform.SetPosition({x, 0, 0});
    node.transform.SetRotation({1, 0, 0, 0});
    node.SetActive(true);
    driftingObjects.push_back(&prop);
}

float BattleEnv19Side::GetPosX() const {
    if (!driftingObjects.empty())
        return GetX(*driftingObjects.back()) - objDistance * directionSign;
    return std::floor(endPoint->transform.Position().x / objDistance) * objDistance;
}

void BattleEnv19Side::MoveObjs() {
    const float endX = endPoint->transform.Position().x;
    const float distance = speed * Service<host::Clock>().DeltaTime() * directionSign;
    std::erase_if(driftingObjects, [&](BattleEnv19Template* prop) {
        host::Transform& transform = prop->GetNode().transform;
        transform.SetPosition(transform.Position() + Vector3(distance, 0, 0));
        if (transform.Position().x > endX) return false;
        environment->PushPool(*prop);
        return true;
    });
    if (!driftingObjects.empty() && GetX(*driftingObjects.back()) < 0)
        environment->PlaceTemplateInstance(*this);
}

void BattleEnv19::OnCreated() {
    poolList.resize(templates.size());
    for (const auto& objectTemplate : templates) objectTemplate->GetNode().SetActive(false);
    for (const auto& side : {riverSideL, riverSideR}) {
        if (!side || templates.empty()) continue;
        side->SetManager(*this);
        InitEnv(*side);
    }
}

void BattleEnv19::InitEnv(BattleEnv19Side& side) {
    const float length = std::abs(side.EndPoint().transform.Position().x - GetX(side));
    const auto count = Ceil(length / side.ObjDistance());
    for (int32_t i = 0; i < count; ++i) PlaceTemplateInstance(side);
    side.SetPlaying(true);
}

void BattleEnv19::PlaceTemplateInstance(BattleEnv19Side& side) {
    const auto count = static_cast<int32_t>(templates.size());
    side.InsertObj(PopPool(Service<host::Random>().Index(count)));
}

BattleEnv19Template& BattleEnv19::PopPool(int32_t templateIndex) {
    const auto index = static_cast<std::size_t>(templateIndex);
    auto& pool = poolList[index];
    if (!pool.empty()) {
        BattleEnv19Template& prop = *pool.back();
        pool.pop_back();
        return prop;
    }
    BattleEnv19Template& prop = host::Clone(*templates[index]);
    prop.GetNode().SetName(std::to_string(templateIndex));
    prop.templateIdx = templateIndex;
    return prop;
}

void BattleEnv19::PushPool(BattleEnv19Template& prop) {
    prop.GetNode().SetActive(false);
    poolList[std::size_t(prop.templateIdx)].push_back(&prop);
}

}  // namespace ruvo
