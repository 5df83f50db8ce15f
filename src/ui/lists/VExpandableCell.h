#pragma once

#include "host/time/Tween.h"
#include "ui/lists/GridViewItem.h"

namespace ruvo {

class VExpandableCell;

/// The list, as its rows see it.
class IVExpandableDelegate {
public:
    virtual ~IVExpandableDelegate() = default;
    virtual void OnContentOpenCompleteCallback() = 0;
    virtual void OnContentCloseCompleteCallback() = 0;
    /// `inneridx` is -1 for the row itself.
    virtual void OnClickExpandable(VExpandableCell& cell, int idx, int inneridx) = 0;
};

/// A row with an inner area that opens below it. A touch of the button on its object opens and
/// closes it.
class VExpandableCell : public GridViewItem {
public:
    void OnStarted() override;
    void reset() override;

    virtual void Open();
    virtual void Close();
    // The list takes no other touch until one of the callbacks is called. Rows with a movement of
    // their own replace the `Complete` hooks and call them later.
    virtual void OnContentOpenStart() {}
    virtual void OnContentOpenComplete() { OnContentOpenCompleteCallback(); }
    virtual void OnContentOpenCompleteCallback();
    virtual void OnContentCloseStart() {}
    virtual void OnContentCloseComplete() { OnContentCloseCompleteCallback(); }
    virtual void OnContentCloseCompleteCallback();

    /// What the layout element of the inner area asks for.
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
