#pragma once

#include "host/objects/Part.h"
#include "host/ui/Selectable.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// A slider with a value label.
class ValueSlider : public UIBaseView {
public:
    void OnCreated() override;

    float Value() const { return slider->Value(); }
    void SetMaxValue(float value);

private:
    void OnValueChanged(float value);

    host::Part<host::Slider> slider{this, "Slider"};
    host::Part<host::Text> valueText{this, "Text"};
    float maxvalue = 1;
    /// The label's format string. "{0}" is replaced by the value.
    std::string formatter = "{0}";

public:
    static constexpr auto fields = Fields(Field("maxvalue", &ValueSlider::maxvalue),
                                          Field("formatter", &ValueSlider::formatter));
};

/// Shows a slider's value on its handle, as a percentage by default.
class SettingSlider : public host::Component {
public:
    using Requires = std::tuple<host::Slider>;

    void OnCreated() override;
    void RefreshView(float value);

private:
    host::Part<host::Slider> slider{this, ""};
    host::Part<UIText> txtCount{this, "Handle Slide Area/Handle/UIText"};
    float displayMulti = 100;

public:
    static constexpr auto fields = Fields(Field("displayMulti", &SettingSlider::displayMulti));
};

}  // namespace ruvo
