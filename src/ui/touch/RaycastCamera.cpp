#include "ui/touch/RaycastCamera.h"

#include "base/Log.h"

namespace ruvo {

void RaycastCamera::OnCreated() {
    if (enforceSingleTouch) singleTouchMiddleware.emplace(&middleware);
    middleware.Register();
}

void RaycastCamera::HandleTouch(Vector2 screenPoint, int32_t touchId, TouchState state) {
    if (!IsRunning()) return;
    try {
        onPreTouchEvent(screenPoint, touchId, state);
    } catch (...) {
        Log::CurrentException("A listener of onPreTouchEvent failed");
    }
    const Ray ray = GetCamera().ScreenToRay(screenPoint);
    HandleRay(screenPoint, ray, touchId, state);
    onTouchEvent(screenPoint, ray, touchId, state);
}

}  // namespace ruvo
