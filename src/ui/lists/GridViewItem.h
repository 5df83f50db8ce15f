#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <tuple>

#include "core/SceneShortCut.h"
#include "host/ui/RectTransform.h"

namespace ruvo {

/// A cell of a list. It stands at its top centre.
class GridViewItem : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    void OnCreated() override { rectTransform().SetPivot({0.5f, 1}); }
    /// A countdown in seconds, when the list refreshes its cells after a click.
    virtual void UpdateTime(float) {}
    /// Before the cell is used again.
    virtual void reset() { GetNode().SetActive(true); }

    host::RectTransform& rectTransform() const { return *host::RectTransform::Of(&GetNode()); }
    /// What the cell shows; -1 before it shows anything.
    int idx() const { return index; }
    void SetIdx(int value) { index = value; }
    // For those who place cells themselves.
    int Row() const { return row; }
    void SetRow(int value) { row = value; }
    int Column() const { return column; }
    void SetColumn(int value) { column = value; }

    template <class T>
    T* GetComp(std::string_view childPath) const {
        return ShortCut::GetComp<T>(GetNode(), childPath);
    }

    /// For cells with buttons of their own: gets the button's name.
    std::function<void(GridViewItem&, const std::string& button)> gridViewItemInsideClickHandler;

private:
    int index = -1;
    int row = -1;
    int column = -1;
};

}  // namespace ruvo
