#include "host/ui/SafeArea.h"

#include <algorithm>
#include <utility>

#include "base/Services.h"
#include "host/device/Screen.h"
#include "host/ui/Canvas.h"

namespace ruvo::host {

namespace {

/// Returns the insets of the safe area that contains an object, or 0 if there is none.
Edges GetSafeAreaInsets(const Node& node) {
    for (const Node* above = node.Parent(); above; above = above->Parent()) {
        if (const auto* const area = above->Peek<SafeArea>()) return area->Insets();
    }
    return {};
}

}  // namespace

void SafeArea::OnCreated() {
    Listen(Service<Screen>().Resized, [this] { ApplyInsets(); });
    ApplyInsets();
}

Edges SafeArea::Insets() const {
    const Canvas* const canvas = RectTransform::Of(&GetNode())->GetCanvas();
    if (!canvas) return {};
    const Edges& insets = Service<Screen>().Insets();
    const float scale = canvas->PixelsPerUnit();
    const float aside = (canvas->ScreenSize().x - widest) / 2;
    return {std::max(insets.left / scale, aside), insets.top / scale,
            std::max(insets.right / scale, aside), insets.bottom / scale};
}

void SafeArea::ApplyInsets() {
    const Edges now = Insets(), before = std::exchange(given, now);
    const Vector2 low(now.left - before.left, now.bottom - before.bottom);
    const Vector2 high(now.right - before.right, now.top - before.top);
    const auto moved = [&](Vector2 offset, Vector2 anchor) {
        for (int axis = 0; axis < 2; ++axis) {
            if (anchor[axis] == 0) offset[axis] += low[axis];
            if (anchor[axis] == 1) offset[axis] -= high[axis];
        }
        return offset;
    };
    RectTransform& rect = *RectTransform::Of(&GetNode());
    rect.SetOffsets(moved(rect.OffsetMin(), rect.AnchorMin()),
                    moved(rect.OffsetMax(), rect.AnchorMax()));
}

void Bleed::OnCreated() {
    Listen(Service<Screen>().Resized, [this] { ExtendToScreen(); });
    ExtendToScreen();
}

float Bleed::DistanceBelowSafeArea(const Node& node) {
    const auto* const bleed = node.Peek<Bleed>();
    return bleed ? bleed->reached.bottom : 0;
}

void Bleed::ExtendToScreen() {
    const Edges now = GetSafeAreaInsets(GetNode()), before = std::exchange(reached, now);
    RectTransform& rect = *RectTransform::Of(&GetNode());
    const Vector2 anchorMin = rect.AnchorMin(), anchorMax = rect.AnchorMax();
    Vector2 min = rect.OffsetMin(), max = rect.OffsetMax();
    const auto reach = [](float& offset, bool isHeld, float direction, float from, float to) {
        if (isHeld && offset * direction > 0) offset += direction * (to - from);
    };
    reach(min.x, anchorMin.x == 0, -1, before.left, now.left);
    reach(min.y, anchorMin.y == 0, -1, before.bottom, now.bottom);
    reach(max.x, anchorMax.x == 1, 1, before.right, now.right);
    reach(max.y, anchorMax.y == 1, 1, before.top, now.top);
    rect.SetOffsets(min, max);
}

void Bystanders::OnCreated() {
    Listen(Service<Screen>().Resized, [this] { UpdateVisibility(); });
    UpdateVisibility();
}

void Bystanders::UpdateVisibility() {
    const Edges around = GetSafeAreaInsets(GetNode());
    const float margin = std::min(around.left, around.right);
    for (int i = 0; i < GetNode().ChildCount(); ++i) {
        Node& one = GetNode().Child(i);
        one.SetActive(RectTransform::Of(&one)->OffsetMax().x <= margin);
    }
}

}  // namespace ruvo::host
