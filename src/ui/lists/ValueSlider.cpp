#include "ui/lists/ValueSlider.h"

#include "base/Numbers.h"
#include "base/Text.h"

namespace ruvo {

void ValueSlider::OnCreated() {
    UIBaseView::OnCreated();
    Listen(slider->ValueChanged, [this](float value) { OnValueChanged(value); });
    SetMaxValue(maxvalue);
    OnValueChanged(slider->Value());
}

void ValueSlider::SetMaxValue(float value) {
    maxvalue = value;
    slider->SetRange(slider->MinValue(), value);
}

void ValueSlider::OnValueChanged(float value) {
    valueText->SetText(Format(formatter, RoundHalfEven<int64_t>(value)));
}

void SettingSlider::OnCreated() {
    Listen(slider->ValueChanged, [this](float value) { RefreshView(value); });
    RefreshView(slider->Value());
}

void SettingSlider::RefreshView(float value) {
    txtCount->SetText(std::to_string(RoundHalfAway(displayMulti * value)));
}

}  // namespace ruvo
