#pragma once

#include "ui/lists/GridView.h"

namespace ruvo {

/// A grid that scrolls one page at a time.
class PageGridView : public GridView {
public:
    void OnEndDrag(const host::PointerPtr& pointer) override;

    int ItemCountPerPage() const { return itemCountPerPage; }
    void SetItemCountPerPage(int value) { itemCountPerPage = std::max(1, value); }
    int CurrentPage() const { return currentPage; }

protected:
    void AfterCreated() override;

private:
    int itemCountPerPage = 1;
    int currentPage = 0;
};

}  // namespace ruvo
