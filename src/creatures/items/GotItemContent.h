#pragma once

#include "creatures/GameCharacterGridViewItemCell.h"
#include "player/model/ItemInstance.h"
#include "ui/lists/GridView.h"

/// Components that display the contents of a `GotItemHUD`: either a single item or a list of items.
namespace ruvo {

class GotItemContent : public host::Component {
public:
    void OnCreated() override;

    void SetData(const ItemInstance& item);

private:
    /// Displays the item's icon and returns the item's name.
    std::string Show(const ItemInstance& item);

    host::Ref<GameCharacterGridViewItemCell> ruvoIcon;
    host::Part<UIText> txtCount{this, "Count"};
    host::Part<host::RectTransform> iconLocator{this, "iconLocator"};
};

/// A list entry: an item and its total quantity.
struct GotItemData {
    int32_t itemID = 0;
    Def::ItemCategory Category{};
    int64_t Count = 0;
    /// The creature or egg. Null for other items.
    std::shared_ptr<ruvo::Ruvo> Ruvo;
};

class GotItemListContent : public host::Component,
                           public IGridViewDataSourceDelegate,
                           public IGridViewDelegate {
public:
    void OnCreated() override;

    void SetData(const ItemList& items);
    /// Groups identical items into one entry each. Eggs are grouped by species. Hatched creatures
    /// are never grouped.
    static std::vector<GotItemData> GroupList(const ItemList& items);
    static std::string GetItemName(const GotItemData& row);

    int numberOfItems(GridView&) override { return static_cast<int>(dataList.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;

private:
    std::vector<GotItemData> dataList;
    host::Part<GridView> gridview{this, "UI_GridView"};
};

class GotItemGridViewItem : public GridViewItem {
public:
    void SetText(std::string_view name, std::string_view count);

private:
    host::Part<UIText> txtName{this, "txtName"};
    host::Part<UIText> txtCount{this, "txtCount"};
};

}  // namespace ruvo
