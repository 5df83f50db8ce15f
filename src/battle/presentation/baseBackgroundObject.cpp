#include "battle/presentation/baseBackgroundObject.h"

#include "host/time/Tween.h"

namespace ruvo {

void baseBackgroundObject::Init() {
    for (host::Visible* const one : GetNode().GetAllBelow<host::Visible>()) {
        matMainColorOldA.push_back({one, one->material.color});
    }
}

void baseBackgroundObject::Light(float share) const {
    for (const auto& [visible, normal] : matMainColorOldA) {
        visible->material.color = (normal * share).WithAlpha(normal.a);
    }
}

void baseBackgroundObject::ToHide(bool fade) {
    host::StopTweens(*this);
    if (!fade) return GetNode().SetActive(false);
    host::Play(host::Pause(*this, FADE_TIME)
                   .Ease(host::Ease::Linear)
                   .OnStep([this](float share) { Light(1 - share); })
                   .Then([this] { GetNode().SetActive(false); }));
}

void baseBackgroundObject::ToShow(bool fade) {
    host::StopTweens(*this);
    GetNode().SetActive(true);
    Light(fade ? 0 : 1);
    if (!fade) return;
    host::Play(host::Pause(*this, FADE_TIME).Ease(host::Ease::Linear).OnStep([this](float share) {
        Light(share);
    }));
}

}  // namespace ruvo
