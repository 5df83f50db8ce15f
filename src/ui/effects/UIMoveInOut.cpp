#include "ui/effects/UIMoveInOut.h"

#include "host/time/Tween.h"

namespace ruvo {

void UIMoveInOut::Play(bool forward) {
    const auto move = [=, this](float share) {
        const float way = forward ? share : 1 - share;
        OnMoving(way);
        OnMovingCallback(way);
    };
    host::Play(
        host::Tween(*this, moveTime, [=] { return move; }).Ease(host::Ease::OutSine).Then([this] {
            OnMoveEndCallback();
        }));
}

void UIMoveInOut::OnMoving(float share) {
    for (const UIMoveInOutData& data : moveList) {
        if (data.rectObj) {
            data.rectObj->SetAnchoredPosition(glm::mix(data.StartPos, data.EndPos, share));
        }
    }
}

}  // namespace ruvo
