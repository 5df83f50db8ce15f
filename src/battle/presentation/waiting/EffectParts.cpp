#include "battle/presentation/waiting/EffectParts.h"

namespace ruvo {

namespace {

void SetHeight(host::Node& node, float height) {
    Vector3 position = node.transform.WorldPosition();
    position.y = height;
    node.transform.SetWorldPosition(position);
}

}  // namespace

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
