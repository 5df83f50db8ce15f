#pragma once

#include "host/time/Tween.h"
#include "ui/lists/GridViewItem.h"

namespace ruvo {

class VExpandableCell;

/// Receives notifications from the rows of an expandable list.
class IVExpandableDelegate {
public:
    virtual ~IVExpandableDelegate() = default;
    virtual void OnContentOpenCompleteCallback() = 0;
    virtual void OnContentCloseCompleteCallback() = 0;
    /// Called when a row or an item inside it is clicked. `innerIndex` is -1 if the row itself was
    /// clicked.
    virtual void OnClickExpandable(VExpandableCell& cell, int index, int innerIndex) = 0;
};

/// A list row with an expandable area. Clicking the row expands or collapses it.
class VExpandableCell : public GridViewItem {
public:
    void OnStarted() override;
    void reset() override;

    virtual void Open();
    virtual void Close();
    // Hooks for expanding and collapsing the row. Overrides of the `Complete` hooks must call the
    // matching callback when their animation ends. Until then, no row in the list can be expanded
    // or collapsed.
    virtual void OnContentOpenStart() {}
    virtual void OnContentOpenComplete() { OnContentOpenCompleteCallback(); }
    virtual void OnContentOpenCompleteCallback();
    virtual void OnContentCloseStart() {}
    virtual void OnContentCloseComplete() { OnContentCloseCompleteCallback(); }
    virtual void OnContentCloseCompleteCallback();

    /// Returns the preferred height of the expandable area, or its current height if none is set.
    float ExpandHeight() const;
    IVExpandableDelegate* Controller() const { return controller.Get(); }
    void setController(IVExpandableDelegate* value) { controller = value; }

protected:
    host::Ref<host::RectTransform> subContent;

private:
    host::Tween Resize(float height) const;

    host::Ref<IVExpandableDelegate> controller;

public:
    static constexpr auto fields = Fields(Field("subContent", &VExpandableCell::subContent));
};

}  // namespace ruvo
