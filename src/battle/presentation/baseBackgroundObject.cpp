#include "battle/presentation/baseBackgroundObject.h"

#include "host/time/Tween.h"

namespace ruvo {

void baseBackgroundObject::Init() {
    for (host::Visible* const one : GetNode().GetAllBelow<host::Visible>()) {
        // What is hidden keeps its colours, since copies of it may be made while all is dark.
        if (!one->GetNode().IsActiveInHierarchy()) continue;
        matMainColorOldA.push_back({one, one->material.color});
    }
    if (const auto* const sky = GetNode().Get<host::Sky>()) skyLight = *sky;
}

void baseBackgroundObject::Light(float share) const {
    for (const auto& [visible, normal] : matMainColorOldA) {
        visible->material.color = (normal * share).WithAlpha(normal.a);
    }
    if (auto* const sky = GetNode().Get<host::Sky>()) {
        sky->top = (skyLight.top * share).WithAlpha(1);
        sky->low = (skyLight.low * share).WithAlpha(1);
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
    if (!fade) {
        Light(1);
        return GetNode().SetActive(true);
    }
    const auto appear = [this] {
        Light(0);
        GetNode().SetActive(true);
    };
    const auto light = [this](float share) { Light(share); };
    host::Play(host::Pause(*this, FADE_TIME).Then(appear),
               host::Pause(*this, FADE_TIME).Ease(host::Ease::Linear).OnStep(light));
}

}  // namespace ruvo
