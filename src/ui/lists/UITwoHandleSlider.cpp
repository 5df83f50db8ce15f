#include "ui/lists/UITwoHandleSlider.h"

#include <algorithm>
#include <cmath>

namespace ruvo {

void UITwoHandleSlider::OnCreated() {
    for (const auto& handle : {handleL, handleR}) {
        Listen(handle->onTouch, [this](const host::PointerPtr& pointer, auto,
                                       UITwoHandleSliderHandler& touchedHandle) {
            OnTouchHandler(*pointer, touchedHandle);
        });
    }
    Init();
}

void UITwoHandleSlider::Init() {
    currentL = totalL;
    currentR = totalR;
    MoveHandle(currentL, *handleL);
    MoveHandle(currentR, *handleR);
}

void UITwoHandleSlider::SetValueL(float value) {
    currentL = std::min(std::nearbyint(value), currentR);
    MoveHandle(currentL, *handleL);
}

void UITwoHandleSlider::SetValueR(float value) {
    currentR = std::max(std::nearbyint(value), currentL);
    MoveHandle(currentR, *handleR);
}

void UITwoHandleSlider::MoveHandle(float value, const UITwoHandleSliderHandler& handle) {
    if (totalL == totalR) return;
    handle.trans().SetAnchoredPosition(
        {(Normalize(value) - container->Pivot().x) * container->Width(), 0});
    if (fill) {
        fill->SetAnchors({Normalize(currentL), fill->AnchorMin().y},
                         {Normalize(currentR), fill->AnchorMax().y});
    }
    if (onValueChanged) onValueChanged(*this);
}

void UITwoHandleSlider::OnTouchHandler(const host::Pointer& pointer,
                                       const UITwoHandleSliderHandler& handle) {
    const auto& rect = *host::RectTransform::Of(&GetNode());
    const Vector2 localPoint = rect.ScreenToLocal(pointer.position, pointer.hoverCamera.Get());
    // Keeps the centre of the handle, which may not be its pivot, under the finger.
    const float x = localPoint.x + (handle.trans().Pivot().x - 0.5f) * handle.trans().Width();
    const float fraction = std::clamp(x / container->Width() + container->Pivot().x, 0.0f, 1.0f);
    const float value = totalL + fraction * (totalR - totalL);
    if (&handle == handleL.Get()) {
        SetValueL(value);
    } else {
        SetValueR(value);
    }
}

}  // namespace ruvo
