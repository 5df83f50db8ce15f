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
    /// `inneridx` is -1 for the row itself.
    virtual void OnClickExpandView(VExpandGridView&, int, int) {}
    virtual float ExpandViewInnerContentHeight(VExpandGridView& list, int idx) = 0;
    virtual int ExpandViewInnerContentCount(VExpandGridView&, int) { return 0; }
    virtual int numberOfItems(VExpandGridView& list) = 0;
    /// A row that shows this item, mostly from `VExpandGridView::TakeCell`.
    virtual VExpandableCell& ExepandViewDidCreateItem(VExpandGridView& list, int idx) = 0;
    /// Only the height counts, and only for rows that differ: others have that of the template.
    virtual Vector2 ExepandViewDidCreateItemSize(VExpandGridView& list, int idx);
    virtual bool ExepandViewDidExpanded(VExpandGridView&, int) { return false; }
};

/// A list whose rows open. Like a grid it has rows only for what is seen. `Pieces/expandableList`
/// is its template.
class VExpandGridView : public UIBaseView, public IVExpandableDelegate {
public:
    void OnFrame() override;

    void SetDelegate(VExpandGridViewDelegate* value) { delegate = value; }
    /// Shows the data anew, with all rows closed. The flag changes nothing.
    void ReloadData(bool resetPosition);
    /// Glides until a row is at the top, or the last one at the bottom.
    void ScrollToIdx(int idx);

    VExpandableCell* GetCell(int idx) const;
    bool IsExpanded(int idx) const { return isExpanded.at(static_cast<std::size_t>(idx)); }
    /// Whether rows stay open when another one opens.
    bool MultipleOpen() const { return multipleSelect; }
    Vector2 ViewSize() const { return scrollview->Viewport()->Size(); }
    Vector2 RowSize() const { return {ViewSize().x, rowHeight}; }

    /// A row that is free to be used again, or none.
    VExpandableCell* dequeGridItem();
    /// A free row, or a new one from a template.
    template <std::derived_from<VExpandableCell> Cell>
    Cell& TakeCell(std::string_view templatePath) {
        return cells.Take<Cell>(templatePath, Container().GetNode());
    }

    void OnContentOpenCompleteCallback() override { isOnsContentSizeChange = false; }
    void OnContentCloseCompleteCallback() override { isOnsContentSizeChange = false; }
    void OnClickExpandable(VExpandableCell& cell, int idx, int inneridx) override;

private:
    enum class Moving { AtOnce, Gliding };

    host::RectTransform& Container() const { return *scrollview->Content(); }
    void ClickGridView(VExpandableCell& cell);
    void SetOpen(int idx, bool isOpen);
    void recalculatePosition(Moving moving);
    void gridViewOnScroll();

    host::Ref<VExpandGridViewDelegate> delegate;
    host::Ref<host::ScrollArea> scrollview;
    bool multipleSelect = false;
    /// What is free above the first row, below the last one and between them.
    float startOffset = 0;
    float endOffset = 0;
    float paddingY = 0;
    float rowHeight = 0;

    /// With their inner areas.
    GridSlots rows;
    std::vector<bool> isExpanded;
    GridCells cells;
    int lastClickedIndex = -1;
    /// While a row opens or closes, the list neither follows the scrolling nor opens another.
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
