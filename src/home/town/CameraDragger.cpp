#include "home/town/CameraDragger.h"

#include <algorithm>

#include "base/Services.h"
#include "host/device/Screen.h"

namespace ruvo {

void CameraDragger::OnCreated() {
    middleware.Register();
    host::EventSystem::SetWheelFallbackTarget(&GetNode());
    GetNode().Get<CameraLerp>()->Push(*this);
}

void CameraDragger::HandleTouch(Vector2 screenPoint, int32_t touchId, TouchState state) {
    if (!IsRunning()) {
        isTouching = false;
        return;
    }
    const Vector2 point = screenPoint / Service<host::Screen>().Size();
    const TouchState normalState = NormalState(state);
    if (normalState == TouchState::StartTouch && !isTouching) {
        handlingTouchId = touchId;
        isTouching = true;
        startPoint = point;
    } else if (isTouching && touchId == handlingTouchId && normalState == TouchState::Touching) {
        Pan((point - startPoint).x);
        startPoint = point;
    } else if (touchId == handlingTouchId && normalState == TouchState::EndTouch) {
        isTouching = false;
    }
}

void CameraDragger::OnDrag(const host::PointerPtr& pointer) {
    Pan(pointer->delta.x / Service<host::Screen>().Width());
}

Vector2 CameraDragger::WheelStep() const {
    return {Service<host::Screen>().Width() / 8, 0};
}

void CameraDragger::Pan(float screenFraction) {
    const float value = scaler->Value() + screenFraction * deltaPerScreenSize;
    scaler->UpdateValues(std::clamp(value, startRange, endRange));
}

}  // namespace ruvo
