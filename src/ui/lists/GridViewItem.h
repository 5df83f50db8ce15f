#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <tuple>

#include "core/SceneShortCut.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

/// A cell of a list. Its pivot is at its top centre.
class GridViewItem : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    void OnCreated() override { rectTransform().SetPivot({0.5f, 1}); }
    /// Called in the frame after a click, with the seconds left in the list's countdown.
    virtual void UpdateTime(float) {}
    /// Called before the cell is reused.
    virtual void reset() { GetNode().SetActive(true); }

    host::RectTransform& rectTransform() const { return *host::RectTransform::Of(&GetNode()); }
    /// Returns the index of the cell's item, or -1 if it hasn't shown any yet.
    int idx() const { return index; }
    void SetIdx(int value) { index = value; }
    // For code that positions cells itself.
    int Row() const { return row; }
    void SetRow(int value) { row = value; }
    int Column() const { return column; }
    void SetColumn(int value) { column = value; }

    template <class T>
    T* GetComp(std::string_view childPath) const {
        return ShortCut::GetComp<T>(GetNode(), childPath);
    }

    /// Called when one of the cell's own buttons is clicked, with the button's name.
    std::function<void(GridViewItem&, const std::string& button)> gridViewItemInsideClickHandler;

private:
    int index = -1;
    int row = -1;
    int column = -1;
};

}  // namespace ruvo
