#include "host/ui/LayoutGroup.h"

#include <algorithm>

#include "base/Numbers.h"

namespace ruvo::host {

void LayoutElement::SetPreferredHeight(float value) {
    preferredHeight = value;
    GetNode().MarkChanged();
}

void LayoutGroup::OnAdded() {
    GetRectTransform().layoutGroup = this;
}

bool LayoutGroup::IsDirty() const {
    return IsEnabled() && (isDirty || lastArrangedSize != GetRectTransform().SizeWithoutLayout());
}

void LayoutGroup::UpdateLayout() {
    if (isArranging || !IsDirty()) return;
    isArranging = true;
    // Reset before arranging, since changes during the layout make it pending again.
    isDirty = false;
    lastArrangedSize = GetRectTransform().SizeWithoutLayout();
    ArrangeChildren();
    isArranging = false;
}

void LayoutGroup::SetAlignment(float value) {
    alignment = value;
    MarkDirty();
    GetNode().MarkChanged();
}

void LayoutGroup::SetSpacing(float value) {
    spacing = value;
    MarkDirty();
    GetNode().MarkChanged();
}

void LayoutGroup::SetPadding(EdgeInsets value) {
    padding = value;
    MarkDirty();
    GetNode().MarkChanged();
}

std::vector<RectTransform*> LayoutGroup::GetLayoutChildren() const {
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
    if (child.layoutGroup) child.layoutGroup->UpdateLayout();
    if (child.AnchorMin()[axis] == child.AnchorMax()[axis]) return child.SizeDelta()[axis];
    if (const auto* source = node.Peek<PreferredSizeProvider>()) {
        return std::min(source->PreferredSize()[axis], child.MaxSize()[axis]);
    }
    return std::nullopt;
}

float LayoutGroup::TotalPadding(int axis) const {
    return axis == 0 ? padding.left + padding.right : padding.top + padding.bottom;
}

Vector2 LinearGroup::PreferredSize() const {
    const int crossAxis = 1 - axis;
    Vector2 size(0);
    const auto children = GetLayoutChildren();
    for (const RectTransform* child : children) {
        size[axis] += PreferredLength(*child, axis).value_or(0);
        size[crossAxis] = std::max(size[crossAxis], PreferredLength(*child, crossAxis).value_or(0));
    }
    if (!children.empty()) size[axis] += spacing * static_cast<float>(children.size() - 1);
    return size + Vector2(TotalPadding(0), TotalPadding(1));
}

void LinearGroup::ArrangeChildren() {
    const int crossAxis = 1 - axis;
    RectTransform& rect = GetRectTransform();
    const auto children = GetLayoutChildren();

    // Arranges the cross axis first, since the height of a text depends on its width.
    const float crossStart = axis == 0 ? padding.bottom : padding.left;
    const float crossAlignment = alignment.value_or(0.5f);
    const float crossLength = rect.Size()[crossAxis] - TotalPadding(crossAxis);
    for (RectTransform* child : children) {
        const bool isStretched = child->AnchorMin()[crossAxis] != child->AnchorMax()[crossAxis];
        const float length = isStretched ? std::min(crossLength, child->MaxSize()[crossAxis])
                                         : child->Size()[crossAxis];
        const float fraction = axis == 0 ? 1 - crossAlignment : crossAlignment;
        child->SetSpan(crossAxis, crossStart + (crossLength - length) * fraction, length);
    }

    std::vector<std::optional<float>> preferredLengths;
    float total = children.empty() ? 0 : spacing * static_cast<float>(children.size() - 1);
    int stretchedCount = 0;
    for (const RectTransform* child : children) {
        preferredLengths.push_back(PreferredLength(*child, axis));
        total += preferredLengths.back().value_or(0);
        stretchedCount += preferredLengths.back() ? 0 : 1;
    }
    if (resizesToFit) {
        Vector2 size = rect.Size();
        size[axis] = total + TotalPadding(axis);
        rect.SetSize(size);
    }
    const float length = rect.Size()[axis];
    const float remainingLength = length - TotalPadding(axis) - total;
    const float share = stretchedCount > 0
                            ? std::max(remainingLength, 0.0f) / static_cast<float>(stretchedCount)
                            : 0;
    float position = axis == 0 ? padding.left : padding.top;
    if (stretchedCount == 0) position += remainingLength * alignment.value_or(axis == 0 ? 0.5f : 0);
    for (std::size_t i = 0; i < children.size(); ++i) {
        const float childLength = preferredLengths[i].value_or(share);
        children[i]->SetSpan(axis, axis == 0 ? position : length - position - childLength,
                             childLength);
        position += childLength + spacing;
    }
}

int GridGroup::ColumnCount() const {
    if (columnCount > 0) return columnCount;
    const float width = GetRectTransform().Width() - TotalPadding(0) + spacing;
    return std::max(1, Floor(width / (cellSize.x + spacing)));
}

Vector2 GridGroup::PreferredSize() const {
    const int count = static_cast<int>(GetLayoutChildren().size());
    if (count == 0) return {TotalPadding(0), TotalPadding(1)};
    const int cellsPerRow = ColumnCount();
    const int rows = (count + cellsPerRow - 1) / cellsPerRow;
    const Vector2 cells(std::min(count, cellsPerRow), rows);
    return cells * (cellSize + spacing) - spacing + Vector2(TotalPadding(0), TotalPadding(1));
}

void GridGroup::ArrangeChildren() {
    RectTransform& rect = GetRectTransform();
    const Vector2 size = PreferredSize();
    if (resizesToFit) rect.SetSize({rect.Width(), size.y});
    const float left = padding.left + (rect.Width() - size.x) * alignment.value_or(0.5f);
    const float top = rect.Height() - padding.top;
    const int cellsPerRow = ColumnCount();
    int i = 0;
    for (RectTransform* child : GetLayoutChildren()) {
        const Vector2 cell(i % cellsPerRow, i / cellsPerRow);
        const Vector2 start = cell * (cellSize + spacing);
        child->SetSpan(0, left + start.x, cellSize.x);
        child->SetSpan(1, top - start.y - cellSize.y, cellSize.y);
        ++i;
    }
}

}  // namespace ruvo::host
