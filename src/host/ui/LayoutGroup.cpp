#include "host/ui/LayoutGroup.h"

#include <algorithm>

#include "base/Numbers.h"

namespace ruvo::host {

void LayoutElement::SetPreferredHeight(float value) {
    preferredHeight = value;
    GetNode().MarkChanged();
}

void LayoutGroup::OnAdded() {
    GetRectTransform().layout = this;
}

bool LayoutGroup::IsDirty() const {
    return IsEnabled() && (isDirty || arrangedSize != GetRectTransform().SizeWithoutLayout());
}

void LayoutGroup::UpdateLayout() {
    if (isArranging || !IsDirty()) return;
    isArranging = true;
    // Reset first, since changes during the layout make it pending again.
    isDirty = false;
    arrangedSize = GetRectTransform().SizeWithoutLayout();
    Arrange();
    isArranging = false;
}

void LayoutGroup::SetAlign(float value) {
    align = value;
    MarkDirty();
    GetNode().MarkChanged();
}

void LayoutGroup::SetSpacing(float value) {
    spacing = value;
    MarkDirty();
    GetNode().MarkChanged();
}

void LayoutGroup::SetPadding(Edges value) {
    padding = value;
    MarkDirty();
    GetNode().MarkChanged();
}

std::vector<RectTransform*> LayoutGroup::Children() const {
    std::vector<RectTransform*> children;
    const Node& node = GetNode();
    for (int i = 0; i < node.ChildCount(); ++i) {
        Node& child = node.Child(i);
        RectTransform* rect = RectTransform::Of(&child);
        if (!rect || !child.IsActive()) continue;
        const auto* element = child.Peek<LayoutElement>();
        if (!element || !element->IgnoresLayout()) children.push_back(rect);
    }
    return children;
}

std::optional<float> LayoutGroup::PreferredLength(const RectTransform& child, int axis) {
    const Node& node = child.GetNode();
    if (const auto* element = node.Peek<LayoutElement>()) {
        const float preferred = axis == 0 ? element->PreferredWidth() : element->PreferredHeight();
        if (preferred >= 0) return preferred;
    }
    if (child.layout) child.layout->UpdateLayout();
    if (child.AnchorMin()[axis] == child.AnchorMax()[axis]) return child.SizeDelta()[axis];
    if (const auto* source = node.Peek<LayoutSource>()) {
        return std::min(source->PreferredSize()[axis], child.SizeLimit()[axis]);
    }
    return std::nullopt;
}

float LayoutGroup::PaddingAlong(int axis) const {
    return axis == 0 ? padding.left + padding.right : padding.top + padding.bottom;
}

Vector2 LineGroup::PreferredSize() const {
    const int across = 1 - axis;
    Vector2 size(0);
    const auto children = Children();
    for (const RectTransform* child : children) {
        size[axis] += PreferredLength(*child, axis).value_or(0);
        size[across] = std::max(size[across], PreferredLength(*child, across).value_or(0));
    }
    if (!children.empty()) size[axis] += spacing * static_cast<float>(children.size() - 1);
    return size + Vector2(PaddingAlong(0), PaddingAlong(1));
}

void LineGroup::Arrange() {
    const int across = 1 - axis;
    RectTransform& own = GetRectTransform();
    const auto children = Children();

    // The cross axis comes first, since the height of a text depends on its width.
    const float acrossStart = axis == 0 ? padding.bottom : padding.left;
    const float middle = align.value_or(0.5f);
    const float acrossRoom = own.Size()[across] - PaddingAlong(across);
    for (RectTransform* child : children) {
        const bool stretches = child->AnchorMin()[across] != child->AnchorMax()[across];
        const float length =
            stretches ? std::min(acrossRoom, child->SizeLimit()[across]) : child->Size()[across];
        const float fraction = axis == 0 ? 1 - middle : middle;
        child->SetSpan(across, acrossStart + (acrossRoom - length) * fraction, length);
    }

    std::vector<std::optional<float>> wanted;
    float total = children.empty() ? 0 : spacing * static_cast<float>(children.size() - 1);
    int sharers = 0;
    for (const RectTransform* child : children) {
        wanted.push_back(PreferredLength(*child, axis));
        total += wanted.back().value_or(0);
        sharers += wanted.back() ? 0 : 1;
    }
    if (fit) {
        Vector2 size = own.Size();
        size[axis] = total + PaddingAlong(axis);
        own.SetSize(size);
    }
    const float length = own.Size()[axis];
    const float rest = length - PaddingAlong(axis) - total;
    const float share = sharers > 0 ? std::max(rest, 0.0f) / static_cast<float>(sharers) : 0;
    float place = axis == 0 ? padding.left : padding.top;
    if (sharers == 0) place += rest * align.value_or(axis == 0 ? 0.5f : 0);
    for (std::size_t i = 0; i < children.size(); ++i) {
        const float own = wanted[i].value_or(share);
        children[i]->SetSpan(axis, axis == 0 ? place : length - place - own, own);
        place += own + spacing;
    }
}

int GridGroup::Columns() const {
    if (columns > 0) return columns;
    const float width = GetRectTransform().Width() - PaddingAlong(0) + spacing;
    return std::max(1, Floor(width / (cellSize.x + spacing)));
}

Vector2 GridGroup::PreferredSize() const {
    const int count = static_cast<int>(Children().size());
    if (count == 0) return {PaddingAlong(0), PaddingAlong(1)};
    const int across = Columns();
    const int rows = (count + across - 1) / across;
    const Vector2 cells(std::min(count, across), rows);
    return cells * (cellSize + spacing) - spacing + Vector2(PaddingAlong(0), PaddingAlong(1));
}

void GridGroup::Arrange() {
    RectTransform& own = GetRectTransform();
    const Vector2 size = PreferredSize();
    if (fit) own.SetSize({own.Width(), size.y});
    const float left = padding.left + (own.Width() - size.x) * align.value_or(0.5f);
    const float top = own.Height() - padding.top;
    const int across = Columns();
    int i = 0;
    for (RectTransform* child : Children()) {
        const Vector2 cell(i % across, i / across);
        const Vector2 start = cell * (cellSize + spacing);
        child->SetSpan(0, left + start.x, cellSize.x);
        child->SetSpan(1, top - start.y - cellSize.y, cellSize.y);
        ++i;
    }
}

}  // namespace ruvo::host
