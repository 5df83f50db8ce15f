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
    if (!shakeRoutine.IsRunning()) shakeRoutine = Start(Shake());
}

host::Routine ShakeHandle::Shake() {
    host::Transform& transform = GetNode().transform;
    while (shakeDuration > 0.01f) {
        const float seconds = Service<host::Clock>().DeltaTime();
        // Pauses together with the game.
        if (seconds > 0) {
            const Vector3 direction = RandomPointInUnitSphere();
            const host::Quaternion tilt =
                host::FromEuler({direction.x * shakeAmount, direction.y * shakeAmount, 0});
            const float left = shakeDuration / startDuration;
            const bool grows = currentShakeType == Def::CameraShakeType::Reverse;
            shakeAmount = startAmount * (grows ? 1 - left : left);
            shakeDuration -= seconds;
            transform.SetRotation(smooth ? glm::slerp(transform.Rotation(), tilt,
                                                      std::min(seconds * smoothAmount, 1.0f))
                                         : tilt);
        }
        co_await host::NextFrame();
    }
    transform.SetRotation({1, 0, 0, 0});
}

}  // namespace ruvo
