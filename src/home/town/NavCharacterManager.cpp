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

/// How much room a creature needs: its body, and half of what wings and tails stick out of it.
float RadiusOf(const host::Node& body) {
    const auto* const shape = body.Get<host::CapsuleCollider>();
    const float radius = shape ? shape->radius : 0;
    const auto* const renderer = body.Get<host::ModelRenderer>();
    if (!renderer || !renderer->HasModel()) return radius;
    const host::Model& model = renderer->GetModel();
    const Vector3 size = (model.High() - model.Low()) * model.Size();
    return (radius + std::max(size.x, size.z) / 2) / 2;
}

/// Nobody stands large before the building to which the camera flies.
void FadeNear(const host::Node& camera, const host::Node& body) {
    auto* const renderer = body.Get<host::ModelRenderer>();
    if (!renderer) return;
    constexpr float gone = 5, whole = 6.5f;
    const float away =
        glm::distance(camera.transform.WorldPosition(), body.transform.WorldPosition());
    renderer->presence = std::clamp((away - gone) / (whole - gone), 0.0f, 1.0f);
}

}  // namespace

void NavCharacterManager::OnStarted() {
    // Examples, so that whoever works on the town sees it alive.
    while (GetNode().ChildCount() > 0) GetNode().Child(0).DestroyImmediate();
    if (!Service<ProfileManager>().IsSignedIn() || !area || !ground) return;
    RuvoList fit = Me().Ruvos().GetAllRuvo([](const Ruvo& ruvo) {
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
    node.transform.SetEulerAngles({0, Between(120, 240), 0});
    auto& agent = node.GetOrAdd<NavAgent>();
    const float radius = RadiusOf(node);
    // The large ones would not fit between the buildings.
    constexpr float widest = 0.6f;
    const float size = std::min(widest / radius, 1.0f);
    node.transform.SetScale(Vector3(size));
    agent.radius = radius * size;
    agent.SetGround(ground.Get());
    node.transform.SetWorldPosition(agent.FindRoom(spot, distance * 0.5f).value_or(spot));
    body->SetAnimationMode(Def::AnimationMode::Normal);
    agents.emplace_back(agent, *body);
}

void NavCharacterManager::OnFrame() {
    const float deltaTime = Service<host::Clock>().DeltaTime();
    const auto* const town = MenuScene3D::InstanceIfAny();
    for (NavWanderAgent& one : agents) {
        if (!one.agent) continue;
        if (town) FadeNear(town->CameraController().GetNode(), one.agent->GetNode());
        one.agent->speed = speed;
        one.distance = distance;
        one.OnUpdate(deltaTime);
    }
}

void NavCharacterManager::WanderTo(Vector3 position, float nearness) {
    for (NavWanderAgent& one : agents) one.WalkTo(position, nearness);
}

void NavCharacterManager::NavWanderAgent::OnUpdate(float deltaTime) {
    // Nobody walks on the spot, and whoever steps aside uses the feet.
    const auto fitting = agent->IsMoving() ? Def::AnimatType::Move : Def::AnimatType::Idle;
    if (std::exchange(playing, fitting) != fitting) animCtrl->PlayAnimation(fitting, true);
    if (cooldown <= 0) return NextState(Service<host::Random>().Index(2));
    if (agent->isStopped) {
        if (!wasStopped) cooldown += Between(minDelay, maxDelay * 0.5f);
        wasStopped = true;
    }
    cooldown -= deltaTime;
}

void NavCharacterManager::NavWanderAgent::Idle() {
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
    wasStopped = false;
    agent->isStopped = false;
}

}  // namespace ruvo
