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
    if (fillImage) fillImage->SetFillAmount(fraction);
    if (curveScaler) curveScaler->UpdateValues(fraction);
}

void UIBattleSlider::OnFrame() {
    if (!lerping) return;
    const float step = std::min(Service<host::Clock>().DeltaTime() * 10, 1.0f);
    currentValue = std::lerp(currentValue, targetValue, step);
    constexpr float epsilon = 1e-4f;
    lerping = std::abs(targetValue - currentValue) > epsilon;
    if (!lerping) currentValue = targetValue;
    SetValue(currentValue);
}

void UIBattleFireFever::SetValue(float value, float max) {
    slider->SetValue(value, max);
    txtValue->SetText(Format("{0:0}%", value));
}

void UIBattleFireQTE::SetValue(float value, float max) {
    slider->SetValue(value, max);
    txtValue->SetText(Format("x{0:0}", value));
}

void UIBattleTimeLine::SetValue(float value, float max) {
    slider->SetValue(value, max);
    txtValue->SetText(Format("{0:00}", value));
    UpdateClock(value, max);
}

void UIBattleTimeLine::UpdateClock(float time, float maxTime) {
    const bool isPlayClock = time > 0 && time < maxTime;
    clockAnimator->SetParameter("playing", isPlayClock);
    if (isPlayClock) clockAnimator->SetParameter("idx", time > hurryTime ? 0 : 1);
}

}  // namespace ruvo
