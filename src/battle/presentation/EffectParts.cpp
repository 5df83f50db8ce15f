#include "battle/presentation/EffectParts.h"

#include <algorithm>

namespace ruvo {

void ParticlePlayDestroy::OnFrame() {
    if (std::ranges::all_of(ps, &host::Particles::IsStopped)) GetNode().Destroy();
}

void ParticleCollisionReceiver::OnCreated() {
    Listen(particles->Collided, [this](host::Node& other) {
        if (callback) callback(other);
    });
}

void ColliderTriggerReceiver::OnStarted() {
    triggerCollider->isTrigger = true;
    Listen(triggerCollider->OverlapStarted, [this](host::Collider& other) {
        if (listener) listener->OnColliderTriggerEnter(other);
    });
}

}  // namespace ruvo
