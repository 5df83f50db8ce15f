#pragma once

#include <functional>
#include <vector>

#include "host/motion/Collider.h"
#include "host/motion/Particles.h"
#include "host/objects/Node.h"
#include "host/objects/Part.h"

/// Helper components for particle effects and collisions.
namespace ruvo {

/// Destroys its object once all of the object's particle systems have finished.
class ParticlePlayDestroy final : public host::Component {
public:
    void OnCreated() override { ps = GetNode().GetAllInChildren<host::Particles>(); }
    void OnFrame() override;

private:
    std::vector<host::Particles*> ps;
};

using OnParticleCollisionCallback = std::function<void(host::Node&)>;

/// Forwards particle collisions to a callback.
class ParticleCollisionReceiver final : public host::Component {
public:
    void OnCreated() override;
    void SetCallback(OnParticleCollisionCallback value) { callback = std::move(value); }

private:
    OnParticleCollisionCallback callback;
    host::Part<host::Particles> particles{this, ""};
};

class IOnColliderTrigger {
public:
    virtual ~IOnColliderTrigger() = default;
    virtual void OnColliderTriggerEnter(host::Collider& collider) = 0;
};

/// Notifies its listener when another collider enters its trigger.
class ColliderTriggerReceiver final : public host::Component {
public:
    void OnStarted() override;
    void SetCallbackListener(IOnColliderTrigger* value) { listener = value; }

private:
    host::Ref<IOnColliderTrigger> listener;
    host::Part<host::SphereCollider> triggerCollider{this, ""};
};

}  // namespace ruvo
