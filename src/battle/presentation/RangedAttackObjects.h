#pragma once

#include <functional>
#include <vector>

#include "battle/presentation/CharacterBody.h"
#include "battle/presentation/EffectParts.h"
#include "definitions/rows/Battles.h"
#include "definitions/rows/Creatures.h"
#include "host/motion/Particles.h"
#include "host/render/ModelRenderer.h"

namespace ruvo {

class baseRangedAttackObject;
class RangedObjectMgr;

using OnRangedObjectHitCallback = std::function<void(baseRangedAttackObject&)>;

/// Base class for projectiles and other ranged attack objects. Instances are pooled by
/// `RangedObjectMgr`.
class baseRangedAttackObject : public host::Component {
public:
    void OnCreated() override;
    void OnFrame() override { OnUpdate(); }

    virtual void Play() = 0;
    virtual void OnUpdate() = 0;
    /// Resets the object for reuse.
    virtual void Reset();
    virtual void SetData(const RuvoAnimStaticData& animData, CharacterBody& from,
                         CharacterBody& target, OnRangedObjectHitCallback callback);
    virtual void OnHit();

    void ReturnPool();
    CharacterBody* GetTarget() const { return target.Get(); }
    CharacterBody* GetFrom() const { return from.Get(); }

protected:
    friend class RangedObjectMgr;

    virtual void Apply(const EffectData&) {}
    void PlayParticles() const;
    void StopParticles() const;
    bool IsAnyParticlePlaying() const;

    int32_t effectId = 0;
    OnRangedObjectHitCallback onHitCallback;
    host::Ref<CharacterBody> target, from;
    std::vector<host::Particles*> ps;
};

/// A projectile that homes in on its target.
class baseFlyingObject : public baseRangedAttackObject {
public:
    void OnCreated() override;
    void Play() override;
    void OnUpdate() override;
    void Reset() override;
    void OnHit() override;

protected:
    void Apply(const EffectData& effect) override { speed = static_cast<float>(effect.speed); }
    void StartFlight(Def::CharacterLocator locator);

private:
    /// Moves towards the target and triggers the hit on arrival.
    void Move();

    float hitDistance = 0.4f;
    float speed = 1;
    bool bStart = false, bHit = false;
    Def::CharacterLocator tranTarget{};
    std::vector<host::ModelRenderer*> meshs;

public:
    static constexpr auto fields = Fields(Field("HitDistance", &baseFlyingObject::hitDistance));
};

/// An effect that appears at its target and strikes after a delay.
class TeleportRangedObject final : public baseRangedAttackObject {
public:
    void Play() override;
    void OnUpdate() override;
    void Reset() override;
    void OnHit() override;

protected:
    void Apply(const EffectData& effect) override { delayHitTime = effect.damageDelay; }

private:
    host::Coroutine StrikeAfterDelay();

    float delayHitTime = 0;
    bool playing = false, hasHit = false;
};

/// A beam that can hit its target several times.
class LaserRangedObject final : public baseRangedAttackObject {
public:
    void OnCreated() override;
    void Play() override;
    void OnUpdate() override;
    void Reset() override;
    void SetData(const RuvoAnimStaticData& animData, CharacterBody& from, CharacterBody& target,
                 OnRangedObjectHitCallback callback) override;
    void OnHit() override;

protected:
    void Apply(const EffectData& effect) override { hitTimeout = effect.damageDelay; }

private:
    void FaceTarget() const;
    void OnReceiverCollision(host::Node& other);

    bool playing = false, onParticleHit = false, hasLoop = false;
    /// The interval between hits, in seconds.
    float delay = 0;
    float currentTime = 0, currentWaitParticleTime = 0;
    int32_t onHitTotal = 0, onHitCount = 0;
    /// The maximum time to wait for the beam to reach the target, in seconds. After that, the hits
    /// are triggered anyway.
    float hitTimeout = 5;
    host::Ref<ParticleCollisionReceiver> collisionReceiver;

public:
    static constexpr auto fields =
        Fields(Field("collisionReceiver", &LaserRangedObject::collisionReceiver));
};

}  // namespace ruvo
