#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <tuple>

#include "core/SceneShortCut.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

/// A list or grid cell, with its pivot at the top centre.
class GridViewItem : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    void OnCreated() override { rectTransform().SetPivot({0.5f, 1}); }
    /// Called for each visible cell one frame after any cell has been clicked. Receives the
    /// remaining time of the grid's repeating fade timer, in seconds.
    virtual void UpdateTime(float) {}
    /// Resets the cell for reuse.
    virtual void reset() { GetNode().SetActive(true); }

    host::RectTransform& rectTransform() const { return *host::RectTransform::Of(&GetNode()); }
    /// Returns the index of the cell's item, or -1 if none has been assigned yet.
    int GetIndex() const { return index; }
    void SetIndex(int value) { index = value; }
    // The cell's row and column, for custom layouts.
    int Row() const { return row; }
    void SetRow(int value) { row = value; }
    int Column() const { return column; }
    void SetColumn(int value) { column = value; }

    template <class T>
    T* GetComp(std::string_view childPath) const {
        return ShortCut::GetComp<T>(GetNode(), childPath);
    }

    /// Receives clicks on buttons inside the cell. Must be called by the derived class.
    std::function<void(GridViewItem&, const std::string& button)> gridViewItemInsideClickHandler;

private:
    int index = -1;
    int row = -1;
    int column = -1;
};

}  // namespace ruvo
