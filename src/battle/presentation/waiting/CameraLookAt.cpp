#include "battle/presentation/waiting/CameraLookAt.h"

#include <cmath>

#include "base/Services.h"
#include "host/time/Clock.h"

namespace ruvo {

void CameraLookAt::OnFrame() {
    time += Service<host::Clock>().DeltaTime();
    const auto angle = static_cast<float>(time) * angularSpeed;
    host::Transform& transform = GetNode().transform;
    transform.SetPosition({radius * std::cos(angle), radius * std::sin(angle), -10});
    if (target) transform.LookAlong(target->transform.WorldPosition() - transform.WorldPosition());
}

}  // namespace ruvo
