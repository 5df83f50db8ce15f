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

/// A slider with two handles for selecting a range of integers. Its template is
/// `Pieces/rangeSlider`.
///
/// A handle's pivot is placed at the selected value, so handles with their pivots at the inner
/// edges never overlap.
class UITwoHandleSlider : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    void OnCreated() override;
    /// Resets the selection to the full range.
    void Init();

    // The slider's limits. The handles don't move until `Init` is called or a new value is set.
    float TotalL() const { return totalL; }
    void SetTotalL(float value) { totalL = value; }
    float TotalR() const { return totalR; }
    void SetTotalR(float value) { totalR = value; }
    // The selected range. Its ends are rounded to integers and can't cross each other.
    float ValueL() const { return currentL; }
    void SetValueL(float value);
    float ValueR() const { return currentR; }
    void SetValueR(float value);

    std::function<void(UITwoHandleSlider&)> onValueChanged;

private:
    void OnTouchHandler(const host::Pointer& pointer, const UITwoHandleSliderHandler& handle);
    void MoveHandle(float value, const UITwoHandleSliderHandler& handle);
    /// Returns a value's relative position between the limits, from 0 to 1.
    float Normalize(float value) const { return (value - totalL) / (totalR - totalL); }

    host::Ref<UITwoHandleSliderHandler> handleL;
    host::Ref<UITwoHandleSliderHandler> handleR;
    host::Ref<host::RectTransform> container;
    /// An optional bar between the handles.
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
