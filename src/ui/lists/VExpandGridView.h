#pragma once

#include <vector>

#include "host/objects/Templates.h"
#include "host/ui/ScrollArea.h"
#include "ui/lists/GridCells.h"
#include "ui/lists/VExpandableCell.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

class VExpandGridView;

/// Data source and click handler for a `VExpandGridView`.
class VExpandGridViewDelegate {
public:
    virtual ~VExpandGridViewDelegate() = default;
    /// Called when a row or an item inside it is clicked. Receives the row index and the item
    /// index, which is -1 if the row itself was clicked.
    virtual void OnClickExpandView(VExpandGridView&, int, int) {}
    virtual float ExpandViewInnerContentHeight(VExpandGridView& list, int index) = 0;
    virtual int ExpandViewInnerContentCount(VExpandGridView&, int) { return 0; }
    virtual int numberOfItems(VExpandGridView& list) = 0;
    /// Returns a cell for the row at `index`, usually from `VExpandGridView::AcquireCell`.
    virtual VExpandableCell& ExepandViewDidCreateItem(VExpandGridView& list, int index) = 0;
    /// Returns the size of a collapsed row, by default the template's size. Only the height is
    /// used.
    virtual Vector2 ExepandViewDidCreateItemSize(VExpandGridView& list, int index);
    virtual bool ExepandViewDidExpanded(VExpandGridView&, int) { return false; }
};

/// A virtualised list with expandable rows.
class VExpandGridView : public UIBaseView, public IVExpandableDelegate {
public:
    void OnFrame() override;

    void SetDelegate(VExpandGridViewDelegate* value) { delegate = value; }
    /// Reloads the data and collapses all rows. `resetPosition` is ignored.
    void ReloadData(bool resetPosition);
    /// Scrolls smoothly to bring a row as close to the top of the view as possible.
    void ScrollToIdx(int index);

    VExpandableCell* GetCell(int index) const;
    bool IsExpanded(int index) const { return isExpanded.at(static_cast<std::size_t>(index)); }
    /// Whether multiple rows can be expanded at once.
    bool MultipleOpen() const { return multipleSelect; }
    Vector2 ViewSize() const { return scrollview->Viewport()->Size(); }
    Vector2 RowSize() const { return {ViewSize().x, rowHeight}; }

    /// Takes a row from the pool. Returns null if the pool is empty.
    VExpandableCell* dequeGridItem();
    /// Takes a row from the pool, or instantiates a template if the pool is empty.
    template <std::derived_from<VExpandableCell> Cell>
    Cell& AcquireCell(std::string_view templatePath) {
        return cells.Acquire<Cell>(templatePath, Container().GetNode());
    }

    void OnContentOpenCompleteCallback() override { isOnsContentSizeChange = false; }
    void OnContentCloseCompleteCallback() override { isOnsContentSizeChange = false; }
    void OnClickExpandable(VExpandableCell& cell, int index, int innerIndex) override;

private:
    enum class Movement { Instant, Animated };

    host::RectTransform& Container() const { return *scrollview->Content(); }
    void ClickGridView(VExpandableCell& cell);
    void SetExpanded(int index, bool isOpen);
    void recalculatePosition(Movement moving);
    void gridViewOnScroll();

    host::Ref<VExpandGridViewDelegate> delegate;
    host::Ref<host::ScrollArea> scrollview;
    bool multipleSelect = false;
    /// The padding above the first row.
    float startOffset = 0;
    /// The padding below the last row.
    float endOffset = 0;
    /// The vertical spacing between rows.
    float paddingY = 0;
    float rowHeight = 0;

    /// The layout of the rows, including their expanded areas.
    GridLayout layout;
    std::vector<bool> isExpanded;
    GridCells cells;
    int lastClickedIndex = -1;
    /// True while a row is expanding or collapsing. Meanwhile, the list doesn't update its cells or
    /// toggle other rows.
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
