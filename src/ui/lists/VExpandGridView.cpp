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
    cells.FreeAll();
    recalculatePosition(Movement::Instant);
}

void VExpandGridView::recalculatePosition(Movement moving) {
    std::vector<GridSlots::Slot> places;
    float top = -startOffset;
    for (int i = 0; i < static_cast<int>(isExpanded.size()); ++i) {
        float height = delegate->ExepandViewDidCreateItemSize(*this, i).y;
        if (isExpanded[i]) height += delegate->ExpandViewInnerContentHeight(*this, i);
        places.push_back({{0, top}, {0, height}});
        top -= height + paddingY;
    }
    rows = GridSlots(GridViewDirection_Vertical, 1, std::move(places));
    const float below = host::Bleed::DistanceBelowSafeArea(GetNode());
    Container().SetSize({Container().Width(), std::abs(top) + endOffset + below});

    for (const auto& [idx, cell] : cells.GetShown()) {
        if (!cell) continue;
        host::RectTransform& rect = cell->rectTransform();
        const Vector2 place(rect.AnchoredPosition().x, rows[idx].position.y);
        StopTweens(rect);
        // Only animates nearby rows. Distant ones would just flash through the view.
        const bool isNear = std::abs(rect.AnchoredPosition().y - place.y) < ViewSize().y;
        if (moving == Movement::Animated && isNear) {
            Play(MoveY(rect, place.y, 0.15f).Ease(host::Ease::InSine).InRealTime());
        } else {
            rect.SetAnchoredPosition(place);
        }
    }
}

void VExpandGridView::gridViewOnScroll() {
    if (!delegate) return;
    const float offset = Container().AnchoredPosition().y;
    const GridSlots::Range seen = rows.FindInRange(offset, offset + ViewSize().y);
    cells.KeepOnly(seen);
    for (int i = seen.start; i < seen.end && i < rows.Count(); ++i) {
        if (cells.Find(i)) continue;
        cells.CreateCell(i, [&] {
            VExpandableCell& cell = delegate->ExepandViewDidCreateItem(*this, i);
            cells.Show(cell, i, Container().GetNode());
            StopTweens(cell.rectTransform());
            cell.rectTransform().SetAnchoredPosition({0, rows[i].position.y});
            cell.setController(this);
            SetExpanded(i, isExpanded[i]);
        });
    }
}

VExpandableCell* VExpandGridView::GetCell(int idx) const {
    return static_cast<VExpandableCell*>(cells.Find(idx));
}

VExpandableCell* VExpandGridView::dequeGridItem() {
    return static_cast<VExpandableCell*>(cells.Take());
}

void VExpandGridView::OnClickExpandable(VExpandableCell& cell, int idx, int inneridx) {
    if (inneridx == -1) ClickGridView(cell);
    if (delegate) delegate->OnClickExpandView(*this, idx, inneridx);
}

void VExpandGridView::ClickGridView(VExpandableCell& cell) {
    if (isOnsContentSizeChange || !delegate) return;
    const int idx = cell.idx();
    if (!multipleSelect && lastClickedIndex >= 0 && lastClickedIndex != idx) {
        SetExpanded(lastClickedIndex, false);
    }
    isOnsContentSizeChange = true;
    lastClickedIndex = idx;
    SetExpanded(idx, !isExpanded[idx]);
    recalculatePosition(Movement::Animated);
}

void VExpandGridView::SetExpanded(int idx, bool isOpen) {
    isExpanded[idx] = isOpen;
    VExpandableCell* const cell = GetCell(idx);
    if (!cell) return;
    if (isOpen) {
        cell->Open();
    } else {
        cell->Close();
    }
}

void VExpandGridView::ScrollToIdx(int idx) {
    if (rows.Count() == 0) return;
    const auto [lastPlace, lastSize] = rows[rows.Count() - 1];
    const float below = host::Bleed::DistanceBelowSafeArea(GetNode());
    const float end = std::max(0.0f, lastSize.y - lastPlace.y + below - ViewSize().y);
    const float target = std::min(-rows[idx].position.y, end);
    scrollview->StopMovement();
    Play(MoveY(Container(), target, 0.25f, host::Snapping::WholeUnits).InRealTime());
}

}  // namespace ruvo
