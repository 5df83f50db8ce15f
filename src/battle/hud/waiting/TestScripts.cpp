#include "battle/hud/waiting/TestScripts.h"

#include <charconv>
#include <cmath>

namespace ruvo {

namespace {

void ParseNumber(const std::string& text, int32_t& value) {
    int32_t number = 0;
    const char* const end = text.data() + text.size();
    const auto [read, error] = std::from_chars(text.data(), end, number);
    if (error == std::errc() && read == end) value = number;
}

}  // namespace

void TestCamMgr::PlayTestCam() {
    if (charAnimator) {
        charAnimator->SetParameter("attack", static_cast<float>(attackIdx));
        charAnimator->SetTrigger("tAttack");
    }
    if (camAnimator) {
        camAnimator->SetParameter("animId", static_cast<float>(camIdx));
        camAnimator->SetParameter("play", 1);
    }
}

void TestCamMgr::StopCam() {
    if (camAnimator) camAnimator->SetParameter("play", 0);
}

void TestCamMgr::SetAttackIndex(const std::string& text) {
    ParseNumber(text, attackIdx);
}

void TestCamMgr::SetCameraIndex(const std::string& text) {
    ParseNumber(text, camIdx);
}

void TestRuntimeLookAt::FaceTarget() const {
    if (!from || !lookAt) return;
    const Vector3 direction = lookAt->transform.WorldPosition() - from->transform.WorldPosition();
    const float horizontalDistance = std::hypot(direction.x, direction.z);
    if (horizontalDistance == 0 && direction.y == 0) return;
    constexpr float degreesPerRadian = 57.29578f;
    from->transform.SetWorldRotation(
        host::FromEuler({-std::atan2(direction.y, horizontalDistance) * degreesPerRadian,
                         std::atan2(direction.x, direction.z) * degreesPerRadian, 0}));
}

void testsizescipt::OnFrame() {
    if (camT)
        GetNode().transform.SetRotation(initialRotation *
                                        host::FromEuler(-camT->transform.EulerAngles()));
}

}  // namespace ruvo
