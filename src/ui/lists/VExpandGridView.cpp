#include "ui/lists/VExpandGridView.h"

#include <cmath>

#include "host/ui/SafeArea.h"
#include "host/ui/Tweens.h"

namespace ruvo {

Vector2 VExpandGridViewDelegate::ExepandViewDidCreateItemSize(VExpandGridView& list, int) {
    return list.RowSize();
}

void VExpandGridView::OnFrame() {
    if (!isOnsContentSizeChange) gridViewOnScroll();
}

void VExpandGridView::ReloadData(bool) {
    if (!delegate) return;
    lastClickedIndex = -1;
    isOnsContentSizeChange = false;
    isExpanded.assign(static_cast<std::size_t>(std::max(0, delegate->numberOfItems(*this))), false);
    cells.RecycleAll();
    recalculatePosition(Movement::Instant);
}

void VExpandGridView::recalculatePosition(Movement moving) {
    std::vector<GridLayout::Slot> slots;
    float top = -startOffset;
    for (int i = 0; i < static_cast<int>(isExpanded.size()); ++i) {
        float height = delegate->ExepandViewDidCreateItemSize(*this, i).y;
        if (isExpanded[i]) height += delegate->ExpandViewInnerContentHeight(*this, i);
        slots.push_back({{0, top}, {0, height}});
        top -= height + paddingY;
    }
    layout = GridLayout(GridViewDirection_Vertical, 1, std::move(slots));
    const float bottomInset = host::Bleed::DistanceBelowSafeArea(GetNode());
    Container().SetSize({Container().Width(), std::abs(top) + endOffset + bottomInset});

    for (const auto& [idx, cell] : cells.GetVisibleCells()) {
        if (!cell) continue;
        host::RectTransform& rect = cell->rectTransform();
        const Vector2 position(rect.AnchoredPosition().x, layout[idx].position.y);
        StopTweens(rect);
        // Only animates nearby rows. Distant ones would just flash through the view.
        const bool isNear = std::abs(rect.AnchoredPosition().y - position.y) < ViewSize().y;
        if (moving == Movement::Animated && isNear) {
            Play(MoveY(rect, position.y, 0.15f).Ease(host::Ease::InSine).InRealTime());
        } else {
            rect.SetAnchoredPosition(position);
        }
    }
}

void VExpandGridView::gridViewOnScroll() {
    if (!delegate) return;
    const float offset = Container().AnchoredPosition().y;
    const GridLayout::Range visibleRange =
        layout.FindOverlappingSlots(offset, offset + ViewSize().y);
    cells.RecycleOutside(visibleRange);
    for (int i = visibleRange.start; i < visibleRange.end && i < layout.Count(); ++i) {
        if (cells.Find(i)) continue;
        cells.CreateCell(i, [&] {
            VExpandableCell& cell = delegate->ExepandViewDidCreateItem(*this, i);
            cells.Show(cell, i, Container().GetNode());
            StopTweens(cell.rectTransform());
            cell.rectTransform().SetAnchoredPosition({0, layout[i].position.y});
            cell.setController(this);
            SetExpanded(i, isExpanded[i]);
        });
    }
}

VExpandableCell* VExpandGridView::GetCell(int index) const {
    return static_cast<VExpandableCell*>(cells.Find(index));
}

VExpandableCell* VExpandGridView::dequeGridItem() {
    return static_cast<VExpandableCell*>(cells.Acquire());
}

void VExpandGridView::OnClickExpandable(VExpandableCell& cell, int index, int innerIndex) {
    if (innerIndex == -1) ClickGridView(cell);
    if (delegate) delegate->OnClickExpandView(*this, index, innerIndex);
}

void VExpandGridView::ClickGridView(VExpandableCell& cell) {
    if (isOnsContentSizeChange || !delegate) return;
    const int index = cell.GetIndex();
    if (!multipleSelect && lastClickedIndex >= 0 && lastClickedIndex != index) {
        SetExpanded(lastClickedIndex, false);
    }
    isOnsContentSizeChange = true;
    lastClickedIndex = index;
    SetExpanded(index, !isExpanded[index]);
    recalculatePosition(Movement::Animated);
}

void VExpandGridView::SetExpanded(int index, bool isOpen) {
    isExpanded[index] = isOpen;
    VExpandableCell* const cell = GetCell(index);
    if (!cell) return;
    if (isOpen) {
        cell->Open();
    } else {
        cell->Close();
    }
}

void VExpandGridView::ScrollToIdx(int index) {
    if (layout.Count() == 0) return;
    const auto [lastPlace, lastSize] = layout[layout.Count() - 1];
    const float bottomInset = host::Bleed::DistanceBelowSafeArea(GetNode());
    const float maxOffset = std::max(0.0f, lastSize.y - lastPlace.y + bottomInset - ViewSize().y);
    const float target = std::min(-layout[index].position.y, maxOffset);
    scrollview->StopMovement();
    Play(MoveY(Container(), target, 0.25f, host::Snapping::WholeUnits).InRealTime());
}

}  // namespace ruvo
