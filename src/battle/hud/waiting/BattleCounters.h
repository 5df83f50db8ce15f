#pragma once

#include "host/objects/Part.h"
#include "host/ui/Canvas.h"
#include "host/ui/Image.h"
#include "host/ui/Selectable.h"
#include "host/ui/Text.h"

namespace ruvo {

/// A vertical bar that shows the remaining time.
class BattleTimerGUI final : public host::Component {
public:
    void OnFrame() override;

    void Reset();
    void SetValue(float current, float max);

private:
    static constexpr float TimeLimit = 3;

    void RefreshCounter(float current);
    void SetParticlePosition(float fraction);

    host::SpritePtr spr1, spr2, spr3;
    bool flashOn = false, forward = true;
    float duration = 0.5f, lerp = 0, currentTime = 0;
    /// The next countdown digit to display, or 0 after the last one.
    int32_t nextCount = 3;
    host::Part<host::Slider> slider{this, "Slider"};
    host::Part<host::CanvasGroup> highLightGroup{this, "HighLight"};
    host::Part<host::RectTransform> particleGroup{this, "LineParticleGroup"};
    host::Part<host::RectTransform> rectThis{this, ""};
    host::Part<host::Image> imgCounter{this, "Counter"};

public:
    static constexpr auto fields =
        Fields(Field("spr1", &BattleTimerGUI::spr1), Field("spr2", &BattleTimerGUI::spr2),
               Field("spr3", &BattleTimerGUI::spr3), Field("duration", &BattleTimerGUI::duration));
};

/// The combo counter, shown from the second skill onwards.
class BattleComboGUI final : public host::Component {
public:
    void SetCombo(int32_t combo);

private:
    void SetComboText(std::string_view text);

    host::Part<host::Text> txtCombo{this, "Bg/UIText"};
    host::Part<host::RectTransform> txtGroup{this, "Bg"};
};

}  // namespace ruvo
