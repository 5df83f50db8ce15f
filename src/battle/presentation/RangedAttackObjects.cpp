#include "battle/presentation/RangedAttackObjects.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "battle/presentation/RangedObjectMgr.h"
#include "host/time/Clock.h"

namespace ruvo {

void baseRangedAttackObject::OnCreated() {
    ps = GetNode().GetAllInChildren<host::Particles>();
}

void baseRangedAttackObject::SetData(const RuvoAnimStaticData&, CharacterBody& attacker,
                                     CharacterBody& targetBody,
                                     OnRangedObjectHitCallback callback) {
    from = &attacker;
    target = &targetBody;
    onHitCallback = std::move(callback);
}

void baseRangedAttackObject::Reset() {
    onHitCallback = nullptr;
    target = from = nullptr;
}

void baseRangedAttackObject::OnHit() {
    // Copies the callback, because it may end the battle and destroy this object.
    const OnRangedObjectHitCallback callback = onHitCallback;
    if (callback) callback(*this);
}

void baseRangedAttackObject::ReturnPool() {
    Reset();
    RangedObjectMgr::Instance().Return(effectId, *this);
}

void baseRangedAttackObject::PlayParticles() const {
    for (host::Particles* const particles : ps) particles->Play();
}

void baseRangedAttackObject::StopParticles() const {
    for (host::Particles* const particles : ps) particles->StopEmitting();
}

bool baseRangedAttackObject::IsAnyParticlePlaying() const {
    return !std::ranges::all_of(ps, &host::Particles::IsStopped);
}

// Projectiles

void baseFlyingObject::OnCreated() {
    baseRangedAttackObject::OnCreated();
    meshs = GetNode().GetAllInChildren<host::ModelRenderer>();
}

void baseFlyingObject::Play() {
    StartFlight(Def::CharacterLocator::Body);
}

void baseFlyingObject::StartFlight(Def::CharacterLocator locator) {
    bStart = true;
    tranTarget = locator;
    for (host::ModelRenderer* const mesh : meshs) mesh->SetEnabled(true);
    PlayParticles();
}

void baseFlyingObject::OnUpdate() {
    if (!bStart) return;
    if (!bHit) Move();
    // A hit may have ended the battle, which resets this object.
    if (!bStart || IsAnyParticlePlaying()) return;
    // Triggers the hit if the particles end before the projectile reaches its target, so that the
    // attack can continue.
    if (!bHit) OnHit();
    if (bStart) ReturnPool();
}

void baseFlyingObject::Move() {
    if (!target) return OnHit();
    host::Transform& transform = GetNode().transform;
    const Vector3 targetPosition = target->GetLocator(tranTarget).transform.WorldPosition();
    const Vector3 offset = targetPosition - transform.WorldPosition();
    const float distance = glm::length(offset);
    const float step = speed * Service<host::Clock>().DeltaTime();
    transform.LookAlong(offset);
    if (distance > 0)
        transform.SetWorldPosition(targetPosition - offset * std::max(1 - step / distance, 0.0f));
    if (distance - step < hitDistance) OnHit();
}

void baseFlyingObject::OnHit() {
    if (bHit) return;
    bHit = true;
    for (host::ModelRenderer* const mesh : meshs) mesh->SetEnabled(false);
    StopParticles();
    baseRangedAttackObject::OnHit();
}

void baseFlyingObject::Reset() {
    baseRangedAttackObject::Reset();
    bStart = bHit = false;
}

// Delayed strikes

void TeleportRangedObject::Play() {
    playing = true;
    PlayParticles();
    Start(StrikeAfterDelay());
}

host::Coroutine TeleportRangedObject::StrikeAfterDelay() {
    co_await host::Seconds(delayHitTime);
    OnHit();
}

void TeleportRangedObject::OnHit() {
    hasHit = true;
    baseRangedAttackObject::OnHit();
}

void TeleportRangedObject::OnUpdate() {
    if (playing && hasHit && !IsAnyParticlePlaying()) ReturnPool();
}

void TeleportRangedObject::Reset() {
    baseRangedAttackObject::Reset();
    playing = hasHit = false;
}

// Beams

void LaserRangedObject::OnCreated() {
    baseRangedAttackObject::OnCreated();
    hasLoop = std::ranges::any_of(ps, &host::Particles::IsLooping);
}

void LaserRangedObject::SetData(const RuvoAnimStaticData& animData, CharacterBody& attacker,
                                CharacterBody& targetBody, OnRangedObjectHitCallback callback) {
    baseRangedAttackObject::SetData(animData, attacker, targetBody, std::move(callback));
    if (collisionReceiver) {
        collisionReceiver->SetCallback([this](host::Node& other) { OnReceiverCollision(other); });
    }
    const LocatorObjectPair& pair = animData.GetObjectPair(Def::AnimatorEventKeyOnHit);
    delay = pair.delay;
    onHitTotal = pair.loopCount + 1;
    if (host::Collider* const attackerCollider = attacker.OnHitCollider())
        attackerCollider->SetEnabled(false);
}

void LaserRangedObject::OnReceiverCollision(host::Node& other) {
    if (target && &target->GetNode() == &other) onParticleHit = true;
}

void LaserRangedObject::Play() {
    playing = true;
    FaceTarget();
    PlayParticles();
}

void LaserRangedObject::FaceTarget() const {
    if (!target) return;
    host::Transform& transform = GetNode().transform;
    Vector3 offset = target->GetLocator(Def::CharacterLocator::Ground).transform.WorldPosition() -
                     transform.WorldPosition();
    offset.y = 0;
    transform.LookAlong(offset);
}

void LaserRangedObject::OnUpdate() {
    if (!playing) return;
    FaceTarget();
    const float seconds = Service<host::Clock>().DeltaTime();
    currentWaitParticleTime += seconds;
    if (currentWaitParticleTime >= hitTimeout) onParticleHit = true;
    if (onParticleHit && onHitCount < onHitTotal) {
        if (currentTime >= static_cast<float>(onHitCount) * delay) OnHit();
        currentTime += seconds;
    }
    if (!playing || onHitCount < onHitTotal) return;
    if (hasLoop) StopParticles();
    if (!IsAnyParticlePlaying()) ReturnPool();
}

void LaserRangedObject::OnHit() {
    ++onHitCount;
    baseRangedAttackObject::OnHit();
}

void LaserRangedObject::Reset() {
    const ZeqCharacter* const attacker = from ? from->CharacterModelData() : nullptr;
    host::Collider* const attackerCollider = from ? from->OnHitCollider() : nullptr;
    // The collider of a defeated creature stays disabled.
    if (attackerCollider && !(attacker && attacker->IsDead())) attackerCollider->SetEnabled(true);
    baseRangedAttackObject::Reset();
    playing = onParticleHit = false;
    delay = currentTime = currentWaitParticleTime = 0;
    onHitTotal = onHitCount = 0;
}

}  // namespace ruvo
