#include "home/town/CameraLerp.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>

#include "base/Services.h"
#include "host/render/CameraEffects.h"
#include "host/time/Clock.h"

namespace ruvo {

void CameraLerp::OnCreated() {
    const host::Transform& transform = GetNode().transform;
    position = transform.WorldPosition();
    rotation = transform.WorldRotation();
}

void CameraLerp::Push(ICameraLerpReporter& reporter) {
    if (std::ranges::count(reporters, &reporter, &host::Ref<ICameraLerpReporter>::Get) > 0) return;
    reporters.emplace_back(&reporter);
    isMoveEnd = false;
}

void CameraLerp::Pop(const ICameraLerpReporter& reporter) {
    std::erase_if(reporters, [&](const auto& one) { return one.Get() == &reporter; });
}

ICameraLerpReporter* CameraLerp::GetTopmostReporter() const {
    return reporters.empty() ? nullptr : reporters.back().Get();
}

void CameraLerp::OnFrame() {
    std::erase_if(reporters, [](const auto& one) { return !one; });
    ICameraLerpReporter* const target = GetTopmostReporter();
    if (!target) return;
    const float fraction = std::min(speed * Service<host::Clock>().UnscaledDeltaTime(), 1.0f);
    position = glm::mix(position, target->Position(), fraction);
    if (target->UseAim()) {
        RotateTowards(*target, fraction);
    } else {
        rotation = glm::slerp(rotation, target->Rotation(), fraction);
        aimInitialized = false;
    }
    host::Transform& transform = GetNode().transform;
    transform.SetWorldPosition(position);
    transform.SetWorldRotation(rotation);

    constexpr float arrivalDistance = 0.1f;
    if (isMoveEnd || glm::distance(position, target->Position()) > arrivalDistance) return;
    isMoveEnd = true;
    target->OnCameraLerpEnd(transform);
}

void CameraLerp::RotateTowards(const ICameraLerpReporter& target, float fraction) {
    if (!aimInitialized) {
        // Starts with a point straight ahead, at the same depth as the new aim.
        const Vector3 ahead = rotation * Vector3(0, 0, 1);
        aimPoint = position + ahead * glm::dot(ahead, target.AimPoint() - position);
        aimInitialized = true;
    }
    aimPoint = glm::mix(aimPoint, target.AimPoint(), fraction);
    host::Transform& transform = GetNode().transform;
    transform.LookAlong(aimPoint - position);
    rotation = glm::slerp(rotation, transform.WorldRotation(), fraction);
    if (auto* const depthOfField = GetNode().Get<host::DepthOfField>()) {
        depthOfField->focusDistance = glm::distance(position, aimPoint);
    }
}

}  // namespace ruvo
