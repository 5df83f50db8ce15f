#pragma once

#include "base/Event.h"
#include "host/ui/EventSystem.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

/// A drop target that also reports when a pointer enters or leaves it.
class OnDropArea : public host::Component,
                   public host::DropHandler,
                   public host::PointerEnterHandler,
                   public host::PointerExitHandler {
public:
    enum class OnDropType { Drop, PointerEnter, PointerExit };

    void OnDrop(const host::PointerPtr& pointer) override;
    void OnPointerEnter(const host::PointerPtr& pointer) override;
    void OnPointerExit(const host::PointerPtr& pointer) override;

    Event<const host::PointerPtr&, OnDropArea&, OnDropType> OnDropAreaEvent;
};

/// A drop target that also reports touches, drags and long presses. After a long press, drag events
/// are suppressed until the touch ends.
class DragDropArea : public OnDropArea,
                     public host::PointerDownHandler,
                     public host::PointerUpHandler,
                     public host::BeginDragHandler,
                     public host::DragHandler {
public:
    enum class EventType { BeginDrag, Draging, PointerDown, PointerUp, Holding };

    void OnPointerDown(const host::PointerPtr& pointer) override;
    void OnPointerUp(const host::PointerPtr& pointer) override;
    void OnBeginDrag(const host::PointerPtr& pointer) override;
    void OnDrag(const host::PointerPtr& pointer) override;
    void OnFrame() override;

    host::RectTransform& recttrans() const { return *host::RectTransform::Of(&GetNode()); }

    Event<const host::PointerPtr&, DragDropArea&, EventType> OnDragEvent;

private:
    /// The pointer of the current touch, or null once the touch can no longer become a long press.
    host::PointerPtr pointDownData;
    float holdTimer = 0;
    bool holded = false;
};

}  // namespace ruvo
