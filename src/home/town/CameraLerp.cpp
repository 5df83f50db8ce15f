#include "home/town/CameraLerp.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>

#include "base/Services.h"
#include "host/render/CameraEffects.h"
#include "host/time/Clock.h"

namespace ruvo {

void CameraLerp::OnCreated() {
    const host::Transform& place = GetNode().transform;
    position = place.WorldPosition();
    rotation = place.WorldRotation();
}

void CameraLerp::Push(ICameraLerpReporter& reporter) {
    if (std::ranges::count(reporters, &reporter, &host::Ref<ICameraLerpReporter>::Get) > 0) return;
    reporters.emplace_back(&reporter);
    isMoveEnd = false;
}

void CameraLerp::Pop(const ICameraLerpReporter& reporter) {
    std::erase_if(reporters, [&](const auto& one) { return one.Get() == &reporter; });
}

ICameraLerpReporter* CameraLerp::TopMostReporter() const {
    return reporters.empty() ? nullptr : reporters.back().Get();
}

void CameraLerp::OnFrame() {
    std::erase_if(reporters, [](const auto& one) { return !one; });
    ICameraLerpReporter* const target = TopMostReporter();
    if (!target) return;
    const float fraction = std::min(speed * Service<host::Clock>().UnscaledDeltaTime(), 1.0f);
    position = glm::mix(position, target->Position(), fraction);
    if (target->UseAim()) {
        TurnTowards(*target, fraction);
    } else {
        rotation = glm::slerp(rotation, target->Rotation(), fraction);
        aimInitialized = false;
    }
    host::Transform& place = GetNode().transform;
    place.SetWorldPosition(position);
    place.SetWorldRotation(rotation);

    constexpr float near = 0.1f;
    if (isMoveEnd || glm::distance(position, target->Position()) > near) return;
    isMoveEnd = true;
    target->OnCameraLerpEnd(place);
}

void CameraLerp::TurnTowards(const ICameraLerpReporter& target, float fraction) {
    if (!aimInitialized) {
        // Starts with a point straight ahead, at the same distance as the new aim.
        const Vector3 ahead = rotation * Vector3(0, 0, 1);
        aim = position + ahead * glm::dot(ahead, target.AimPoint() - position);
        aimInitialized = true;
    }
    aim = glm::mix(aim, target.AimPoint(), fraction);
    host::Transform& place = GetNode().transform;
    place.LookAlong(aim - position);
    rotation = glm::slerp(rotation, place.WorldRotation(), fraction);
    if (auto* const focus = GetNode().Get<host::DepthOfField>()) {
        focus->focalLength = glm::distance(position, aim);
    }
}

}  // namespace ruvo
