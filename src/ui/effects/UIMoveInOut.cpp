#include "ui/effects/UIMoveInOut.h"

#include "host/time/Tween.h"

namespace ruvo {

void UIMoveInOut::Play(bool forward) {
    const auto move = [=, this](float progress) {
        const float position = forward ? progress : 1 - progress;
        OnMoving(position);
        OnMovingCallback(position);
    };
    host::Play(
        host::Tween(*this, moveTime, [=] { return move; }).Ease(host::Ease::OutSine).Then([this] {
            OnMoveEndCallback();
        }));
}

void UIMoveInOut::OnMoving(float progress) {
    for (const UIMoveInOutData& data : moveList) {
        if (data.rectObj) {
            data.rectObj->SetAnchoredPosition(glm::mix(data.StartPos, data.EndPos, progress));
        }
    }
}

}  // namespace ruvo
