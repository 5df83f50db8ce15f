#include "battle/presentation/baseBackgroundObject.h"

#include "host/time/Tween.h"

namespace ruvo {

void baseBackgroundObject::Init() {
    for (host::Renderable* const one : GetNode().GetAllInChildren<host::Renderable>()) {
        // Skips inactive templates. If these were darkened as well, objects cloned from them during
        // a fade would stay dark.
        if (!one->GetNode().IsActiveInHierarchy()) continue;
        matMainColorOldA.push_back({one, one->material.color});
    }
    if (const auto* const sky = GetNode().Get<host::Sky>()) originalSkyLight = *sky;
}

void baseBackgroundObject::SetBrightness(float brightness) const {
    for (const auto& [visible, normal] : matMainColorOldA) {
        visible->material.color = (normal * brightness).WithAlpha(normal.a);
    }
    if (auto* const sky = GetNode().Get<host::Sky>()) {
        sky->topColor = (originalSkyLight.topColor * brightness).WithAlpha(1);
        sky->horizonColor = (originalSkyLight.horizonColor * brightness).WithAlpha(1);
    }
}

void baseBackgroundObject::ToHide(bool fade) {
    host::StopTweens(*this);
    if (!fade) return GetNode().SetActive(false);
    host::Play(host::Pause(*this, FADE_TIME)
                   .Ease(host::Ease::Linear)
                   .OnUpdate([this](float progress) { SetBrightness(1 - progress); })
                   .Then([this] { GetNode().SetActive(false); }));
}

void baseBackgroundObject::ToShow(bool fade) {
    host::StopTweens(*this);
    if (!fade) {
        SetBrightness(1);
        return GetNode().SetActive(true);
    }
    const auto appear = [this] {
        SetBrightness(0);
        GetNode().SetActive(true);
    };
    const auto updateBrightness = [this](float brightness) { SetBrightness(brightness); };
    host::Play(host::Pause(*this, FADE_TIME).Then(appear),
               host::Pause(*this, FADE_TIME).Ease(host::Ease::Linear).OnUpdate(updateBrightness));
}

}  // namespace ruvo
