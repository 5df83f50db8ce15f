#pragma once

#include "host/motion/Animator.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "host/ui/Text.h"
#include "ui/effects/CurveScaler.h"

// Meters next to the ball board. Each one has a progress bar and a numeric value.

namespace ruvo {

/// A progress bar that animates value changes.
class UIBattleSlider final : public host::Component {
public:
    void OnFrame() override;

    /// Animates the bar to `value / max`, or to 0 if `max` is 0.
    void SetValue(float value, float max);
    /// Immediately sets the fill fraction, from 0 to 1.
    void SetValue(float value);

private:
    float targetValue = 0, currentValue = 0;
    bool lerping = false;
    host::Part<host::Image> fillImage{this, "Fill", host::Presence::Optional};
    host::Part<CurveScaler> curveScaler{this, "", host::Presence::Optional};
};

class UIBattleFireFever final : public host::Component {
public:
    void SetValue(float value, float max);

private:
    host::Part<UIBattleSlider> slider{this, "Slider"};
    host::Part<host::Text> txtValue{this, "txtValue"};
};

class UIBattleFireQTE final : public host::Component {
public:
    void SetValue(float value, float max);

private:
    host::Part<UIBattleSlider> slider{this, "Slider"};
    host::Part<host::Text> txtValue{this, "txtValue"};
};

/// The countdown timer for command input and QTEs.
class UIBattleTimeLine final : public host::Component {
public:
    void SetValue(float value, float max);

private:
    static constexpr float hurryTime = 4;

    void UpdateClock(float time, float maxTime);

    host::Part<UIBattleSlider> slider{this, "Slider"};
    host::Part<host::Text> txtValue{this, "txtValue"};
    host::Part<host::Animator> clockAnimator{this, "Clock"};
};

}  // namespace ruvo
