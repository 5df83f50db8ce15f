#include "battle/presentation/EffectParts.h"

#include <algorithm>

namespace ruvo {

namespace {

void SetHeight(host::Node& node, float height) {
    Vector3 position = node.transform.WorldPosition();
    position.y = height;
    node.transform.SetWorldPosition(position);
}

}  // namespace

void ParticlePlayDestroy::OnFrame() {
    if (std::ranges::all_of(ps, &host::Particles::IsStopped)) GetNode().Destroy();
}

void ParticleCollisionReceiver::OnCreated() {
    Listen(particles->Collided, [this](host::Node& other) {
        if (callback) callback(other);
    });
}

void ColliderTriggerReceiver::OnStarted() {
    col->isTrigger = true;
    Listen(col->Entered, [this](host::Collider& other) {
        if (listener) listener->OnColliderTriggerEnter(other);
    });
}

void billboard::OnFrame() {
    if (!camTransform) return;
    GetNode().transform.SetWorldRotation(camTransform->transform.WorldRotation() *
                                         originalRotation);
}

void QuadShadow::OnFrame() {
    SetHeight(GetNode(), 0.05f);
}

void ConfusionParticle::OnStarted() {
    if (bottom) SetHeight(*bottom, 0.06f);
}

}  // namespace ruvo
