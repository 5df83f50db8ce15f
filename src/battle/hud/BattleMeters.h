#pragma once

#include "host/motion/Animator.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "host/ui/Text.h"
#include "ui/effects/CurveScaler.h"

// What the player reads beside the ball board, each as a bar and a number.

namespace ruvo {

/// A bar that runs to its value.
class UIBattleSlider final : public host::Component {
public:
    void OnFrame() override;

    /// Of nothing, every value is 0.
    void SetValue(float value, float max);
    /// Shows a share at once.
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

/// The seconds that are left for a command. The clock hurries in the last of them.
class UIBattleTimeLine final : public host::Component {
public:
    void ChangeValue(float v, float max);

private:
    static constexpr float hurryTime = 4;

    void ChangeClock(float time, float max);

    host::Part<UIBattleSlider> slider{this, "Slider"};
    host::Part<host::Text> txtValue{this, "txtValue"};
    host::Part<host::Animator> clockAnimator{this, "Clock"};
};

}  // namespace ruvo
