#include "home/town/NavCharacterManager.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/ShortCut.h"
#include "creatures/body/CreatureModels.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/rows/Creatures.h"
#include "home/town/MenuScene3D.h"
#include "host/Random.h"
#include "host/render/ModelRenderer.h"
#include "host/time/Clock.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

namespace {

float RandomBetween(float min, float max) {
    return Service<host::Random>().Range(min, max);
}

/// Returns a random point in a sphere.
Vector3 RandomPointAround(Vector3 centre, float radius) {
    Vector3 offset(0);
    do {
        offset = {RandomBetween(-1, 1), RandomBetween(-1, 1), RandomBetween(-1, 1)};
    } while (glm::dot(offset, offset) > 1);
    return centre + offset * radius;
}

/// Returns the average of the creature's body radius and its full radius, including wings and tail.
float GetAgentRadius(const host::Node& body) {
    const auto* const shape = body.Get<host::CapsuleCollider>();
    const float radius = shape ? shape->radius : 0;
    const auto* const renderer = body.Get<host::ModelRenderer>();
    if (!renderer || !renderer->HasModel()) return radius;
    const host::Model& model = renderer->GetModel();
    const Vector3 size = (model.BoundsMax() - model.BoundsMin()) * model.Scale();
    return (radius + std::max(size.x, size.z) / 2) / 2;
}

/// Fades out creatures near the camera, so that they don't hide the building.
void FadeNearCamera(const host::Node& camera, const host::Node& body) {
    auto* const renderer = body.Get<host::ModelRenderer>();
    if (!renderer) return;
    constexpr float hiddenDistance = 5, opaqueDistance = 6.5f;
    const float distance =
        glm::distance(camera.transform.WorldPosition(), body.transform.WorldPosition());
    renderer->opacity =
        std::clamp((distance - hiddenDistance) / (opaqueDistance - hiddenDistance), 0.0f, 1.0f);
}

}  // namespace

void NavCharacterManager::OnStarted() {
    // Removes the sample creatures, which are only used for editing the town.
    while (GetNode().ChildCount() > 0) GetNode().Child(0).DestroyImmediate();
    if (!Service<ProfileManager>().IsSignedIn() || !area || !ground) return;
    RuvoList candidates = Me().Ruvos().GetAllRuvo([](const Ruvo& ruvo) {
        const RuvoData& species = ruvo.RuvoData();
        return !species.modelName.empty() && species.rarity <= 0 &&
               ruvo.Status() == RuvoStatus::kLocateUnknown;
    });
    for (int32_t i = 0; i < maxRuvos && !candidates.empty(); ++i) {
        SpawnCreature(ShortCut::PickAndRemoveRandomItem(candidates)->RuvoData().modelName);
    }
}

void NavCharacterManager::SpawnCreature(std::string_view model) {
    AnimatControl* const body = Def::GetRuvo3DModelInstance(model, &GetNode());
    if (!body) return;
    const Vector3 middle = area->GetNode().transform.WorldPosition() + area->center;
    const Vector3 spawnPoint = ShortCut::RandomPoint(Bounds{middle, area->size / 2.0f});
    host::Node& node = body->GetNode();
    node.transform.SetEulerAngles({0, RandomBetween(120, 240), 0});
    auto& agent = node.GetOrAdd<NavAgent>();
    const float radius = GetAgentRadius(node);
    // Scales down large creatures to fit between the buildings.
    constexpr float maxRadius = 0.6f;
    const float size = std::min(maxRadius / radius, 1.0f);
    node.transform.SetScale(Vector3(size));
    agent.radius = radius * size;
    agent.SetGround(ground.Get());
    node.transform.SetWorldPosition(
        agent.FindFreePosition(spawnPoint, distance * 0.5f).value_or(spawnPoint));
    body->SetAnimationMode(Def::AnimationMode::Normal);
    agents.emplace_back(agent, *body);
}

void NavCharacterManager::OnFrame() {
    const float deltaTime = Service<host::Clock>().DeltaTime();
    const auto* const town = MenuScene3D::TryGetInstance();
    for (NavWanderAgent& one : agents) {
        if (!one.agent) continue;
        if (town) FadeNearCamera(town->CameraController().GetNode(), one.agent->GetNode());
        one.agent->speed = speed;
        one.distance = distance;
        one.OnUpdate(deltaTime);
    }
}

void NavCharacterManager::WanderTo(Vector3 position, float maxDistance) {
    for (NavWanderAgent& one : agents) one.WalkTo(position, maxDistance);
}

void NavCharacterManager::NavWanderAgent::OnUpdate(float deltaTime) {
    // Matches the animation to the actual movement, even if the creature is blocked or steps aside.
    const auto animation = agent->IsMoving() ? Def::AnimatType::Move : Def::AnimatType::Idle;
    if (std::exchange(playing, animation) != animation) animCtrl->PlayAnimation(animation, true);
    if (cooldown <= 0) return NextState(Service<host::Random>().Index(2));
    if (agent->isStopped) {
        if (!wasStopped) cooldown += RandomBetween(minDelay, maxDelay * 0.5f);
        wasStopped = true;
    }
    cooldown -= deltaTime;
}

void NavCharacterManager::NavWanderAgent::Idle() {
    agent->isStopped = true;
    cooldown += RandomBetween(minDelay / 5, maxDelay * 0.5f);
}

void NavCharacterManager::NavWanderAgent::Walk() {
    WalkTo(RandomPointAround(agent->GetNode().transform.WorldPosition(), distance), distance);
}

void NavCharacterManager::NavWanderAgent::WalkTo(Vector3 position, float maxDistance) {
    if (!agent) return;
    agent->SetDestination(position, maxDistance);
    cooldown += RandomBetween(minDelay, maxDelay);
    wasStopped = false;
    agent->isStopped = false;
}

}  // namespace ruvo
