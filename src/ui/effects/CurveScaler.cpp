#include "ui/effects/CurveScaler.h"

namespace ruvo {

void ScaleElement::AxisCurves::Evaluate(float value, Vector3& result) const {
    if (!x.IsEmpty()) result.x = x.Evaluate(value);
    if (!y.IsEmpty()) result.y = y.Evaluate(value);
    if (!z.IsEmpty()) result.z = z.Evaluate(value);
}

void ScaleElement::SetValue(float newValue) {
    if (value == newValue) return;
    value = newValue;
    UpdateValue();
}

void ScaleElement::SetTarget(host::Node* newTarget) {
    if (target == newTarget) return;
    target = newTarget;
    UpdateValue();
}

void ScaleElement::UpdateValue() {
    host::Transform* const transform = target ? &target->transform : nullptr;
    if (!position.IsEmpty()) {
        if (transform) currentPosition = transform->Position();
        position.Evaluate(Value(), currentPosition);
        if (transform) transform->SetPosition(currentPosition);
    }
    if (!rotation.IsEmpty()) {
        if (transform) currentEuler = transform->EulerAngles();
        rotation.Evaluate(Value(), currentEuler);
        if (transform) transform->SetEulerAngles(currentEuler);
    }
    if (!scale.IsEmpty()) {
        if (transform) currentScale = transform->Scale();
        scale.Evaluate(Value(), currentScale);
        if (transform) transform->SetScale(currentScale);
    }
}

void CurveScaler::OnEnabled() {
    for (ScaleElement& element : scaleElements) {
        element.SetValue(value);
        element.UpdateValue();
    }
}

void CurveScaler::UpdateValues(float newValue) {
    value = newValue;
    for (ScaleElement& element : scaleElements) element.SetValue(value);
}

}  // namespace ruvo
