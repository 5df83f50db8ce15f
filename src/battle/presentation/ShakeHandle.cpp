#include "battle/presentation/ShakeHandle.h"

#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>

#include "base/Services.h"
#include "host/Random.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

Vector3 RandomPointInUnitSphere() {
    auto& random = Service<host::Random>();
    while (true) {
        const Vector3 point(random.Range(-1, 1), random.Range(-1, 1), random.Range(-1, 1));
        if (glm::dot(point, point) <= 1) return point;
    }
}

}  // namespace

void ShakeHandle::ShakeCamera(Def::CameraShakeType type, float amount, float duration) {
    currentShakeType = type;
    startAmount = shakeAmount = amount;
    startDuration = shakeDuration = duration;
    if (!shakeCoroutine.IsRunning()) shakeCoroutine = Start(Shake());
}

host::Coroutine ShakeHandle::Shake() {
    host::Transform& transform = GetNode().transform;
    while (shakeDuration > 0.01f) {
        const float seconds = Service<host::Clock>().DeltaTime();
        // Skips frames in which the game is paused.
        if (seconds > 0) {
            const Vector3 direction = RandomPointInUnitSphere();
            const host::Quaternion shakeRotation =
                host::FromEuler({direction.x * shakeAmount, direction.y * shakeAmount, 0});
            const float left = shakeDuration / startDuration;
            const bool isGrowing = currentShakeType == Def::CameraShakeType::Reverse;
            shakeAmount = startAmount * (isGrowing ? 1 - left : left);
            shakeDuration -= seconds;
            transform.SetRotation(smooth ? glm::slerp(transform.Rotation(), shakeRotation,
                                                      std::min(seconds * smoothAmount, 1.0f))
                                         : shakeRotation);
        }
        co_await host::NextFrame();
    }
    transform.SetRotation({1, 0, 0, 0});
}

}  // namespace ruvo
