#include "host/ui/SafeArea.h"

#include <algorithm>
#include <utility>

#include "base/Services.h"
#include "host/device/Screen.h"
#include "host/ui/Canvas.h"

namespace ruvo::host {

namespace {

/// Returns the insets of the safe area that contains an object, or 0 if there is none.
EdgeInsets GetSafeAreaInsets(const Node& node) {
    for (const Node* ancestor = node.Parent(); ancestor; ancestor = ancestor->Parent()) {
        if (const auto* const area = ancestor->Peek<SafeArea>()) return area->Insets();
    }
    return {};
}

}  // namespace

void SafeArea::OnCreated() {
    Listen(Service<Screen>().Resized, [this] { ApplyInsets(); });
    ApplyInsets();
}

EdgeInsets SafeArea::Insets() const {
    const Canvas* const canvas = RectTransform::Of(&GetNode())->GetCanvas();
    if (!canvas) return {};
    const EdgeInsets& insets = Service<Screen>().SafeAreaInsets();
    const float scale = canvas->PixelsPerUnit();
    const float sideMargin = (canvas->ScreenSize().x - maxWidth) / 2;
    return {std::max(insets.left / scale, sideMargin), insets.top / scale,
            std::max(insets.right / scale, sideMargin), insets.bottom / scale};
}

void SafeArea::ApplyInsets() {
    const EdgeInsets newInsets = Insets(), oldInsets = std::exchange(appliedInsets, newInsets);
    const Vector2 low(newInsets.left - oldInsets.left, newInsets.bottom - oldInsets.bottom);
    const Vector2 high(newInsets.right - oldInsets.right, newInsets.top - oldInsets.top);
    const auto adjustOffset = [&](Vector2 offset, Vector2 anchor) {
        for (int axis = 0; axis < 2; ++axis) {
            if (anchor[axis] == 0) offset[axis] += low[axis];
            if (anchor[axis] == 1) offset[axis] -= high[axis];
        }
        return offset;
    };
    RectTransform& rect = *RectTransform::Of(&GetNode());
    rect.SetOffsets(adjustOffset(rect.OffsetMin(), rect.AnchorMin()),
                    adjustOffset(rect.OffsetMax(), rect.AnchorMax()));
}

void Bleed::OnCreated() {
    Listen(Service<Screen>().Resized, [this] { ExtendToScreen(); });
    ExtendToScreen();
}

float Bleed::DistanceBelowSafeArea(const Node& node) {
    const auto* const bleed = node.Peek<Bleed>();
    return bleed ? bleed->appliedInsets.bottom : 0;
}

void Bleed::ExtendToScreen() {
    const EdgeInsets newInsets = GetSafeAreaInsets(GetNode()),
                     oldInsets = std::exchange(appliedInsets, newInsets);
    RectTransform& rect = *RectTransform::Of(&GetNode());
    const Vector2 anchorMin = rect.AnchorMin(), anchorMax = rect.AnchorMax();
    Vector2 min = rect.OffsetMin(), max = rect.OffsetMax();
    const auto extendEdge = [](float& offset, bool isAnchored, float direction, float from,
                               float to) {
        if (isAnchored && offset * direction > 0) offset += direction * (to - from);
    };
    extendEdge(min.x, anchorMin.x == 0, -1, oldInsets.left, newInsets.left);
    extendEdge(min.y, anchorMin.y == 0, -1, oldInsets.bottom, newInsets.bottom);
    extendEdge(max.x, anchorMax.x == 1, 1, oldInsets.right, newInsets.right);
    extendEdge(max.y, anchorMax.y == 1, 1, oldInsets.top, newInsets.top);
    rect.SetOffsets(min, max);
}

void Bystanders::OnCreated() {
    Listen(Service<Screen>().Resized, [this] { UpdateVisibility(); });
    UpdateVisibility();
}

void Bystanders::UpdateVisibility() {
    const EdgeInsets insets = GetSafeAreaInsets(GetNode());
    const float margin = std::min(insets.left, insets.right);
    for (int i = 0; i < GetNode().ChildCount(); ++i) {
        Node& figure = GetNode().Child(i);
        figure.SetActive(RectTransform::Of(&figure)->OffsetMax().x <= margin);
    }
}

}  // namespace ruvo::host
