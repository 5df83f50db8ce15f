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
    /// `inneridx` is the item inside the row, or -1 for the row itself.
    virtual void OnClickExpandable(VExpandableCell& cell, int idx, int inneridx) = 0;
};

/// A list row with an expandable area. Clicking the row opens or closes it.
class VExpandableCell : public GridViewItem {
public:
    void OnStarted() override;
    void reset() override;

    virtual void Open();
    virtual void Close();
    // Hooks for opening and closing. Rows with a custom animation override the `Complete` hooks and
    // call the matching callback when it ends. Until then, no row can be opened or closed.
    virtual void OnContentOpenStart() {}
    virtual void OnContentOpenComplete() { OnContentOpenCompleteCallback(); }
    virtual void OnContentOpenCompleteCallback();
    virtual void OnContentCloseStart() {}
    virtual void OnContentCloseComplete() { OnContentCloseCompleteCallback(); }
    virtual void OnContentCloseCompleteCallback();

    /// Returns the preferred height of the expanded area, or its current height if none is set.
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
