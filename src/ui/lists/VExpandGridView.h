#pragma once

#include <vector>

#include "host/objects/Templates.h"
#include "host/ui/ScrollArea.h"
#include "ui/lists/GridCells.h"
#include "ui/lists/VExpandableCell.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

class VExpandGridView;

class VExpandGridViewDelegate {
public:
    virtual ~VExpandGridViewDelegate() = default;
    /// Called when a row or an item inside it is clicked, with the indices of both. The item's
    /// index is -1 if the row itself was clicked.
    virtual void OnClickExpandView(VExpandGridView&, int, int) {}
    virtual float ExpandViewInnerContentHeight(VExpandGridView& list, int idx) = 0;
    virtual int ExpandViewInnerContentCount(VExpandGridView&, int) { return 0; }
    virtual int numberOfItems(VExpandGridView& list) = 0;
    /// Returns a row for the item, usually from `VExpandGridView::TakeCell`.
    virtual VExpandableCell& ExepandViewDidCreateItem(VExpandGridView& list, int idx) = 0;
    /// Returns the size of a collapsed row. Defaults to the size from the template. Only the height
    /// is used.
    virtual Vector2 ExepandViewDidCreateItemSize(VExpandGridView& list, int idx);
    virtual bool ExepandViewDidExpanded(VExpandGridView&, int) { return false; }
};

/// A virtualised list whose rows can be expanded. Its template is `Pieces/expandableList`.
class VExpandGridView : public UIBaseView, public IVExpandableDelegate {
public:
    void OnFrame() override;

    void SetDelegate(VExpandGridViewDelegate* value) { delegate = value; }
    /// Reloads the data and collapses all rows. `resetPosition` has no effect.
    void ReloadData(bool resetPosition);
    /// Scrolls a row to the top of the view, or as far as possible, with an animation.
    void ScrollToIdx(int idx);

    VExpandableCell* GetCell(int idx) const;
    bool IsExpanded(int idx) const { return isExpanded.at(static_cast<std::size_t>(idx)); }
    /// Whether several rows can be open at the same time.
    bool MultipleOpen() const { return multipleSelect; }
    Vector2 ViewSize() const { return scrollview->Viewport()->Size(); }
    Vector2 RowSize() const { return {ViewSize().x, rowHeight}; }

    /// Returns a free row for reuse, or null.
    VExpandableCell* dequeGridItem();
    /// Returns a free row, or creates one from a template.
    template <std::derived_from<VExpandableCell> Cell>
    Cell& TakeCell(std::string_view templatePath) {
        return cells.Take<Cell>(templatePath, Container().GetNode());
    }

    void OnContentOpenCompleteCallback() override { isOnsContentSizeChange = false; }
    void OnContentCloseCompleteCallback() override { isOnsContentSizeChange = false; }
    void OnClickExpandable(VExpandableCell& cell, int idx, int inneridx) override;

private:
    enum class Movement { Instant, Animated };

    host::RectTransform& Container() const { return *scrollview->Content(); }
    void ClickGridView(VExpandableCell& cell);
    void SetExpanded(int idx, bool isOpen);
    void recalculatePosition(Movement moving);
    void gridViewOnScroll();

    host::Ref<VExpandGridViewDelegate> delegate;
    host::Ref<host::ScrollArea> scrollview;
    bool multipleSelect = false;
    /// The space above the first row, below the last row and between rows.
    float startOffset = 0;
    float endOffset = 0;
    float paddingY = 0;
    float rowHeight = 0;

    /// The layout of the rows, including their expanded areas.
    GridSlots rows;
    std::vector<bool> isExpanded;
    GridCells cells;
    int lastClickedIndex = -1;
    /// True while a row expands or collapses. Meanwhile, scrolling doesn't update the cells, and no
    /// other row can be expanded.
    bool isOnsContentSizeChange = false;

public:
    static constexpr auto fields = Fields(Field("scrollview", &VExpandGridView::scrollview),
                                          Field("multipleSelect", &VExpandGridView::multipleSelect),
                                          Field("startOffset", &VExpandGridView::startOffset),
                                          Field("endOffset", &VExpandGridView::endOffset),
                                          Field("paddingY", &VExpandGridView::paddingY),
                                          Field("rowHeight", &VExpandGridView::rowHeight));
};

}  // namespace ruvo
