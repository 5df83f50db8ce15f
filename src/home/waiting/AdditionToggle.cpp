#include "home/waiting/AdditionToggle.h"

namespace ruvo {

void AdditionToggle::OnCreated() {
    Listen(tg->ValueChanged, [this](bool on) { UpdateView(on); });
}

void AdditionToggle::UpdateView(bool on) {
    if (effect) effect->SetActive(on);
    for (const ToggleData& one : data) {
        if (!one.targetGraphic) continue;
        one.targetGraphic->SetColor(on ? one.col : one.normalCol);
        if (auto* const image = dynamic_cast<host::Image*>(one.targetGraphic.Get())) {
            image->SetSprite(on ? one.spr : one.normalSpr);
        }
    }
}

}  // namespace ruvo
