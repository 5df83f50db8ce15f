#include "battle/hud/BattleMeters.h"

#include <algorithm>
#include <cmath>

#include "base/Services.h"
#include "base/Text.h"
#include "host/time/Clock.h"

namespace ruvo {

void UIBattleSlider::SetValue(float value, float max) {
    targetValue = max > 0 ? value / max : 0;
    lerping = true;
}

void UIBattleSlider::SetValue(float value) {
    const float fraction = std::clamp(value, 0.0f, 1.0f);
    if (imgBar) imgBar->SetFillAmount(fraction);
    if (curveScaler) curveScaler->UpdateValues(fraction);
}

void UIBattleSlider::OnFrame() {
    if (!lerping) return;
    const float step = std::min(Service<host::Clock>().DeltaTime() * 10, 1.0f);
    currentValue = std::lerp(currentValue, targetValue, step);
    constexpr float invisible = 1e-4f;
    lerping = std::abs(targetValue - currentValue) > invisible;
    if (!lerping) currentValue = targetValue;
    SetValue(currentValue);
}

void UIBattleFireFever::ChangeValue(float v, float max) {
    slider->SetValue(v, max);
    txtValue->SetText(Format("{0:0}%", v));
}

void UIBattleFireQTE::ChangeValue(float v, float max) {
    slider->SetValue(v, max);
    txtValue->SetText(Format("x{0:0}", v));
}

void UIBattleTimeLine::ChangeValue(float v, float max) {
    slider->SetValue(v, max);
    txtValue->SetText(Format("{0:00}", v));
    UpdateClock(v, max);
}

void UIBattleTimeLine::UpdateClock(float time, float max) {
    const bool isPlayClock = time > 0 && time < max;
    clockAnimator->SetParameter("playing", isPlayClock);
    if (isPlayClock) clockAnimator->SetParameter("idx", time > hurryTime ? 0 : 1);
}

}  // namespace ruvo
