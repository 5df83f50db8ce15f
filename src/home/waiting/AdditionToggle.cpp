#include "home/waiting/AdditionToggle.h"

namespace ruvo {

void AdditionToggle::OnCreated() {
    Listen(tg->ValueChanged, [this](bool isOn) { UpdateView(isOn); });
}

void AdditionToggle::UpdateView(bool isOn) {
    if (effect) effect->SetActive(isOn);
    for (const ToggleData& one : data) {
        if (!one.targetGraphic) continue;
        one.targetGraphic->SetColor(isOn ? one.activeColor : one.normalCol);
        if (auto* const image = dynamic_cast<host::Image*>(one.targetGraphic.Get())) {
            image->SetSprite(isOn ? one.activeSprite : one.normalSpr);
        }
    }
}

}  // namespace ruvo
