#include "home/town/NavCharacterManager.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/ShortCut.h"
#include "creatures/body/CreatureModels.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/rows/Creatures.h"
#include "host/Random.h"
#include "host/time/Clock.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

namespace {

float Between(float least, float most) {
    return Service<host::Random>().Range(least, most);
}

/// Anywhere in a ball.
Vector3 PointAround(Vector3 middle, float radius) {
    Vector3 way(0);
    do {
        way = {Between(-1, 1), Between(-1, 1), Between(-1, 1)};
    } while (glm::dot(way, way) > 1);
    return middle + way * radius;
}

}  // namespace

void NavCharacterManager::OnStarted() {
    // Examples, so that whoever works on the town sees it alive.
    while (GetNode().ChildCount() > 0) GetNode().Child(0).DestroyImmediate();
    if (!Service<ProfileManager>().IsSignedIn() || !area || !ground) return;
    RuvoList fit = Service<ProfileManager>().Me().Ruvos().GetAllRuvo([](const Ruvo& ruvo) {
        const RuvoData& species = ruvo.RuvoData();
        return !species.src.empty() && species.rarity <= 0 &&
               ruvo.Status() == RuvoStatus::kLocateUnknown;
    });
    for (int32_t i = 0; i < maxRuvos && !fit.empty(); ++i) {
        Place(ShortCut::PickAndRemoveRandomItem(fit)->RuvoData().src);
    }
}

void NavCharacterManager::Place(std::string_view model) {
    AnimatControl* const body = Def::GetRuvo3DModelInstance(model, &GetNode());
    if (!body) return;
    const Vector3 middle = area->GetNode().transform.WorldPosition() + area->center;
    const Vector3 spot = ShortCut::RandomPoint(Bounds{middle, area->size / 2.0f});
    host::Node& node = body->GetNode();
    node.transform.SetWorldPosition(ground->FindClosest(spot, distance * 0.5f).value_or(spot));
    node.transform.SetEulerAngles({0, Between(120, 240), 0});
    auto& agent = node.GetOrAdd<NavAgent>();
    const auto* const shape = node.Get<host::CapsuleCollider>();
    // The large ones would not fit between the buildings.
    constexpr float widest = 0.5f;
    const float size = shape ? std::min(widest / shape->radius, 1.0f) : 1;
    node.transform.SetScale(Vector3(size));
    agent.radius = shape ? shape->radius * size : 0;
    agent.SetGround(ground.Get());
    body->SetAnimationMode(Def::AnimationMode::Normal);
    agents.emplace_back(agent, *body);
}

void NavCharacterManager::OnFrame() {
    const float deltaTime = Service<host::Clock>().DeltaTime();
    for (NavWanderAgent& one : agents) {
        if (!one.agent) continue;
        one.agent->speed = speed;
        one.distance = distance;
        one.OnUpdate(deltaTime);
    }
}

void NavCharacterManager::WanderTo(Vector3 position, float nearness) {
    for (NavWanderAgent& one : agents) one.WalkTo(position, nearness);
}

void NavCharacterManager::NavWanderAgent::Play(Def::AnimatType anim) {
    playing = anim;
    animCtrl->PlayAnimation(anim, true);
}

void NavCharacterManager::NavWanderAgent::OnUpdate(float deltaTime) {
    if (cooldown <= 0) return NextState(Service<host::Random>().Index(2));
    if (agent->isStopped) {
        if (!wasStopped) {
            Play(Def::AnimatType::Idle);
            cooldown += Between(minDelay, maxDelay * 0.5f);
        }
        wasStopped = true;
    } else if (agent->HasArrived() && playing == Def::AnimatType::Move) {
        // Nobody walks on the spot.
        Play(Def::AnimatType::Idle);
    }
    cooldown -= deltaTime;
}

void NavCharacterManager::NavWanderAgent::Idle() {
    Play(Def::AnimatType::Idle);
    agent->isStopped = true;
    cooldown += Between(minDelay / 5, maxDelay * 0.5f);
}

void NavCharacterManager::NavWanderAgent::Walk() {
    WalkTo(PointAround(agent->GetNode().transform.WorldPosition(), distance), distance);
}

void NavCharacterManager::NavWanderAgent::WalkTo(Vector3 position, float nearness) {
    if (!agent) return;
    agent->SetDestination(position, nearness);
    cooldown += Between(minDelay, maxDelay);
    Play(Def::AnimatType::Move);
    wasStopped = false;
    agent->isStopped = false;
}

}  // namespace ruvo
