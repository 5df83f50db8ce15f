#pragma once

#include "creatures/model/Ruvo.h"
#include "host/objects/Part.h"
#include "host/ui/Canvas.h"
#include "host/ui/Image.h"
#include "ui/lists/waiting/DragDropGridView.h"

namespace ruvo {

/// A list item for an egg.
class GameEggGridViewItemCell : public GridViewItem, public host::ResizeHandler {
public:
    using Requires = std::tuple<host::RectTransform, host::CanvasGroup>;

    void OnSizeChanged() override;

    void SetData(int32_t grade);
    void ActiveRaycasts(bool value) { canvasGroup->SetBlocksRaycasts(value); }

private:
    host::Part<host::CanvasGroup> canvasGroup{this, ""};
    host::Part<host::Node> child{this, "child"};
    host::Part<host::Image> icon{this, "child/Icon"};
};

/// The list of the player's eggs, which can be dragged into the alliance's nests.
class AllianceHatchLayerBottom : public host::Component,
                                 public IGridViewDataSourceDelegate,
                                 public IGridViewDelegate,
                                 public IDragDropGridViewDelegate {
public:
    void OnCreated() override;
    void OnEnabled() override;

    int numberOfItems(GridView&) override { return static_cast<int>(datasource.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int index) override;

    void OnDragOutItem(DragDropGridView& grid, GridViewItem& cell) override;
    void OnDragingItem(DragDropGridView&, const host::PointerPtr& pointer) override;
    void OnDropedItem(DragDropGridView& grid, GridViewItem& cell, OnDropArea* area) override;

private:
    void Refresh(const RuvoList& ruvos);

    host::Part<DragDropGridView> dragGridView{this, "UI_GridView"};
    RuvoList datasource;
    /// The item that follows the pointer while an egg is being dragged.
    host::Ref<GameEggGridViewItemCell> dragedOutItem;
};

}  // namespace ruvo
