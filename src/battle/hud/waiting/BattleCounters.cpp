#include "battle/hud/waiting/BattleCounters.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Services.h"
#include "host/time/Clock.h"
#include "host/ui/Tweens.h"

namespace ruvo {

void BattleTimerGUI::Reset() {
    flashOn = false;
    slider->SetValue(1);
    SetParticlePosition(1);
    highLightGroup->GetNode().SetActive(false);
    imgCounter->GetNode().SetActive(false);
    nextCount = 3;
}

void BattleTimerGUI::SetParticlePosition(float fraction) {
    particleGroup->SetAnchoredPosition({0, rectThis->Height() * fraction});
}

void BattleTimerGUI::SetValue(float current, float max) {
    const float fraction = max > 0 ? current / max : 0;
    slider->SetValue(fraction);
    SetParticlePosition(fraction);
    flashOn = current <= TimeLimit;
    host::Node& highlight = highLightGroup->GetNode();
    host::Node& digit = imgCounter->GetNode();
    if (highlight.IsActive() != flashOn) {
        highlight.SetActive(flashOn);
        digit.SetActive(flashOn);
        digit.transform.SetScale(Vector3(0));
    }
    if (flashOn) RefreshCounter(current);
}

void BattleTimerGUI::RefreshCounter(float current) {
    const int32_t digit = std::clamp(Floor(current) + 1, 1, 3);
    // The displayed digit never increases, even if the remaining time does.
    if (digit <= nextCount) {
        imgCounter->SetSprite(digit == 3 ? spr3 : digit == 2 ? spr2 : spr1);
        nextCount = digit - 1;
    }
    const float scale = (current - static_cast<float>(nextCount) - 0.8f) * -5 + 1;
    imgCounter->GetNode().transform.SetScale(Vector3(std::clamp(scale, 0.0f, 1.0f)));
}

void BattleTimerGUI::OnFrame() {
    if (!flashOn) return;
    highLightGroup->SetAlpha(lerp);
    const float step = Service<host::Clock>().DeltaTime() / duration;
    currentTime = std::clamp(currentTime + (forward ? step : -step), 0.0f, duration);
    lerp = currentTime / duration;
    if (lerp >= 1 || lerp <= 0) forward = !forward;
}

void BattleComboGUI::SetCombo(int32_t combo) {
    if (combo == 0) {
        host::Play(host::MoveX(*txtGroup, 0, 0.1f).Ease(host::Ease::Linear).Then([this] {
            txtCombo->SetText("");
            GetNode().SetActive(false);
        }));
    } else if (combo >= 2) {
        if (combo == 2) {
            GetNode().SetActive(true);
            host::Play(
                host::MoveX(*txtGroup, -txtGroup->Width(), 0.1f).Ease(host::Ease::OutBounce));
        }
        SetComboText(std::to_string(combo));
    }
}

void BattleComboGUI::SetComboText(std::string_view text) {
    txtCombo->SetText(text);
    host::Node& node = txtCombo->GetNode();
    host::StopTweens(node);
    node.transform.SetScale(Vector3(1));
    host::Play(host::ScaleTo(node, Vector3(2), 0.1f),
               host::ScaleTo(node, Vector3(1), 0.1f).Ease(host::Ease::OutBounce));
}

}  // namespace ruvo
