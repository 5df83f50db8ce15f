#include "ui/env/EnvAnimators.h"

#include <cmath>
#include <functional>

#include "host/time/Tween.h"

namespace ruvo {

void EnvAnimator::Swing(std::function<float(float)> ease, std::function<void(float share)> set) {
    const auto begin = [=] { return [=](float share) { set(ease(1 - std::abs(1 - 2 * share))); }; };
    host::PlayForever({host::Tween(*this, 2 * time, begin).Ease(host::Ease::Linear)});
}

void FlagShapeKey::OnStarted() {
    auto* const flag = GetNode().Get<host::ModelRenderer>();
    Swing(std::identity(), [this, flag, start = flag->GetGestures()](float share) {
        host::Gestures waving = start;
        float& turn = waving[host::Joint::Crest].turn.y;
        turn = std::lerp(turn, value, share);
        flag->SetGestures(waving);
    });
}

}  // namespace ruvo
