#pragma once

#include "base/Event.h"
#include "host/ui/EventSystem.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

/// One of the two handles, which tells how it is dragged.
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

/// Chooses a range of whole numbers. `Pieces/rangeSlider` is its template. A handle's pivot stands
/// at its value, so one with its pivot at an edge never covers the other.
class UITwoHandleSlider : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    void OnCreated() override;
    /// Chooses the whole range.
    void Init();

    // The ends of the range. The handles follow with `Init` or a new value.
    float TotalL() const { return totalL; }
    void SetTotalL(float value) { totalL = value; }
    float TotalR() const { return totalR; }
    void SetTotalR(float value) { totalR = value; }
    // The values are rounded, and neither passes the other.
    float ValueL() const { return currentL; }
    void SetValueL(float value);
    float ValueR() const { return currentR; }
    void SetValueR(float value);

    std::function<void(UITwoHandleSlider&)> onValueChanged;

private:
    void OnTouchHandler(const host::Pointer& pointer, const UITwoHandleSliderHandler& handle);
    void MoveHandle(float value, const UITwoHandleSliderHandler& handle);
    /// From 0 to 1.
    float ShareOf(float value) const { return (value - totalL) / (totalR - totalL); }

    host::Ref<UITwoHandleSliderHandler> handleL;
    host::Ref<UITwoHandleSliderHandler> handleR;
    host::Ref<host::RectTransform> container;
    /// What lies between the handles, if anything is to show it.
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
