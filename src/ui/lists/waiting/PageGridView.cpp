#include "ui/lists/waiting/PageGridView.h"

namespace ruvo {

void PageGridView::AfterCreated() {
    GetScrollArea().SetInertia(false);
    GetScrollArea().SetMovement(host::ScrollArea::Movement::Unrestricted);
}

void PageGridView::OnEndDrag(const host::PointerPtr& pointer) {
    FinishDrag(pointer);
    if (const int index = findNearestIndexByDragDirection(); index >= 0) {
        currentPage = index / itemCountPerPage;
        MoveToIndex(itemCountPerPage * currentPage / CellsPerLine());
    }
    if (dragDelegate) dragDelegate->gridViewOnEndDrag(*this);
}

}  // namespace ruvo
