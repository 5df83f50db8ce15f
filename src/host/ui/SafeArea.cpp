#include "host/ui/SafeArea.h"

#include <utility>

#include "base/Services.h"
#include "host/device/Screen.h"
#include "host/ui/Canvas.h"

namespace ruvo::host {

void SafeArea::OnCreated() {
    Listen(Service<Screen>().Resized, [this] { GiveWay(); });
    GiveWay();
}

void SafeArea::GiveWay() {
    RectTransform& rect = *RectTransform::Of(&GetNode());
    const Canvas* const canvas = rect.GetCanvas();
    if (!canvas) return;
    const Edges& insets = Service<Screen>().Insets();
    const float scale = canvas->PixelsPerUnit();
    const Edges now{insets.left / scale, insets.top / scale, insets.right / scale,
                    insets.bottom / scale};
    const Edges before = std::exchange(given, now);
    const Vector2 low(now.left - before.left, now.bottom - before.bottom);
    const Vector2 high(now.right - before.right, now.top - before.top);
    const auto moved = [&](Vector2 offset, Vector2 anchor) {
        for (int axis = 0; axis < 2; ++axis) {
            if (anchor[axis] == 0) offset[axis] += low[axis];
            if (anchor[axis] == 1) offset[axis] -= high[axis];
        }
        return offset;
    };
    rect.SetOffsets(moved(rect.OffsetMin(), rect.AnchorMin()),
                    moved(rect.OffsetMax(), rect.AnchorMax()));
}

}  // namespace ruvo::host
