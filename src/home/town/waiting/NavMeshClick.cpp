#include "home/town/waiting/NavMeshClick.h"

#include <array>

#include "base/Services.h"
#include "host/device/Input.h"
#include "host/motion/Physics.h"
#include "host/render/Cameras.h"

namespace ruvo {

void NavMeshClick::OnFrame() {
    const host::Camera* const camera = Service<host::Cameras>().Main();
    if (!camera) return;
    for (const host::Touch& touch : Service<host::Input>().Touches()) {
        if (touch.fingerId != 0 || touch.phase != host::Touch::Phase::Began) continue;
        std::array<host::RaycastHit, 1> nearest;
        for (const host::RaycastHit& hit :
             Service<host::Physics>().Raycast(camera->ScreenToRay(touch.position), nearest)) {
            GetNode().Get<NavAgent>()->SetDestination(hit.point);
        }
    }
}

}  // namespace ruvo
