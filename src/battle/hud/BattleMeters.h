#pragma once

#include "host/motion/Animator.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "host/ui/Text.h"
#include "ui/effects/CurveScaler.h"

// The meters beside the ball board, each with a bar and a number.

namespace ruvo {

/// A progress bar that animates value changes.
class UIBattleSlider final : public host::Component {
public:
    void OnFrame() override;

    /// Animates the bar to `value / max`, or to 0 if `max` is 0.
    void SetValue(float value, float max);
    /// Sets the bar to a fraction from 0 to 1 without an animation.
    void SetValue(float value);

private:
    float targetValue = 0, currentValue = 0;
    bool lerping = false;
    host::Part<host::Image> imgBar{this, "Fill", host::Need::Optional};
    host::Part<CurveScaler> curveScaler{this, "", host::Need::Optional};
};

class UIBattleFireFever final : public host::Component {
public:
    void ChangeValue(float v, float max);

private:
    host::Part<UIBattleSlider> slider{this, "Slider"};
    host::Part<host::Text> txtValue{this, "txtValue"};
};

class UIBattleFireQTE final : public host::Component {
public:
    void ChangeValue(float v, float max);

private:
    host::Part<UIBattleSlider> slider{this, "Slider"};
    host::Part<host::Text> txtValue{this, "txtValue"};
};

/// The timer for entering commands. Its clock icon speeds up in the last few seconds.
class UIBattleTimeLine final : public host::Component {
public:
    void ChangeValue(float v, float max);

private:
    static constexpr float hurryTime = 4;

    void UpdateClock(float time, float max);

    host::Part<UIBattleSlider> slider{this, "Slider"};
    host::Part<host::Text> txtValue{this, "txtValue"};
    host::Part<host::Animator> clockAnimator{this, "Clock"};
};

}  // namespace ruvo
