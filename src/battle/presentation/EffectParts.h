#pragma once

#include <functional>
#include <vector>

#include "host/motion/Collider.h"
#include "host/motion/Particles.h"
#include "host/objects/Node.h"
#include "host/objects/Part.h"

/// Small components for effects and creatures.
namespace ruvo {

/// A component that destroys its object when all particles are gone.
class ParticlePlayDestroy final : public host::Component {
public:
    void OnCreated() override { ps = GetNode().GetAllInChildren<host::Particles>(); }
    void OnFrame() override;

private:
    std::vector<host::Particles*> ps;
};

using OnParticleCollisionCallback = std::function<void(host::Node&)>;

/// A component that reports particle collisions.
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

/// A component that reports when another collider enters its object's collider.
class ColliderTriggerReceiver final : public host::Component {
public:
    void OnStarted() override;
    void SetCallbackListener(IOnColliderTrigger* value) { listener = value; }

private:
    host::Ref<IOnColliderTrigger> listener;
    host::Part<host::SphereCollider> col{this, ""};
};

}  // namespace ruvo
