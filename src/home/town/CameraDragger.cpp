#include "home/town/CameraDragger.h"

#include <algorithm>

#include "base/Services.h"
#include "host/device/Screen.h"
#include "host/time/Clock.h"

namespace ruvo {

void CameraDragger::OnCreated() {
    middleware.Register();
    GetNode().Get<CameraLerp>()->Push(*this);
}

void CameraDragger::OnFrame() {
    deltaTime = Service<host::Clock>().UnscaledDeltaTime();
}

void CameraDragger::HandleTouch(Vector2 screenPoint, int32_t touchId, TouchState state) {
    if (!IsRunning()) {
        isTouching = false;
        return;
    }
    const Vector2 point = screenPoint / Service<host::Screen>().Size();
    const TouchState now = NormalState(state);
    if (now == TouchState::StartTouch && !isTouching) {
        handlingTouchId = touchId;
        isTouching = true;
        startPoint = point;
    } else if (isTouching && touchId == handlingTouchId && now == TouchState::Touching) {
        const float way = (point - startPoint).x * deltaTime * deltaPerScreenSize;
        startPoint = point;
        scaler->UpdateValues(std::clamp(scaler->Value() + way, startRange, endRange));
    } else if (touchId == handlingTouchId && now == TouchState::EndTouch) {
        isTouching = false;
    }
}

}  // namespace ruvo
