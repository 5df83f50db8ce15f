#pragma once

#include "base/Event.h"
#include "host/ui/EventSystem.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

/// A draggable handle of a `UITwoHandleSlider`.
class UITwoHandleSliderHandler : public host::Component,
                                 public host::BeginDragHandler,
                                 public host::DragHandler {
public:
    enum class TouchType { BeginDrag, Dragging };

    void OnBeginDrag(const host::PointerPtr& pointer) override {
        onTouch(pointer, TouchType::BeginDrag, *this);
    }
    void OnDrag(const host::PointerPtr& pointer) override {
        onTouch(pointer, TouchType::Dragging, *this);
    }
    host::RectTransform& trans() const { return *host::RectTransform::Of(&GetNode()); }

    Event<const host::PointerPtr&, TouchType, UITwoHandleSliderHandler&> onTouch;
};

/// A range slider with integer values. Each handle's pivot marks its value.
class UITwoHandleSlider : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    void OnCreated() override;
    /// Resets the selection to the full range.
    void Init();

    // The slider's limits. Changing them doesn't move the handles until `Init` is called or a value
    // is set.
    float TotalL() const { return totalL; }
    void SetTotalL(float value) { totalL = value; }
    float TotalR() const { return totalR; }
    void SetTotalR(float value) { totalR = value; }
    // The bounds of the selected range. They are rounded to integers and can't cross.
    float ValueL() const { return currentL; }
    void SetValueL(float value);
    float ValueR() const { return currentR; }
    void SetValueR(float value);

    std::function<void(UITwoHandleSlider&)> onValueChanged;

private:
    void OnTouchHandler(const host::Pointer& pointer, const UITwoHandleSliderHandler& handle);
    void MoveHandle(float value, const UITwoHandleSliderHandler& handle);
    /// Maps a value from the slider's range to [0, 1].
    float Normalize(float value) const { return (value - totalL) / (totalR - totalL); }

    host::Ref<UITwoHandleSliderHandler> handleL;
    host::Ref<UITwoHandleSliderHandler> handleR;
    host::Ref<host::RectTransform> container;
    /// The optional fill bar between the handles.
    host::Ref<host::RectTransform> fill;
    float totalL = 0;
    float totalR = 1;
    float currentL = 0;
    float currentR = 1;

public:
    static constexpr auto fields = Fields(
        Field("handleL", &UITwoHandleSlider::handleL),
        Field("handleR", &UITwoHandleSlider::handleR),
        Field("container", &UITwoHandleSlider::container), Field("fill", &UITwoHandleSlider::fill),
        Field("totalL", &UITwoHandleSlider::totalL), Field("totalR", &UITwoHandleSlider::totalR));
};

}  // namespace ruvo
