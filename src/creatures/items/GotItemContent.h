#pragma once

#include "creatures/GameCharacterGridViewItemCell.h"
#include "player/model/ItemInstance.h"
#include "ui/lists/GridView.h"

/// The content of a `GotItemHUD`: a single large item, or a list.
namespace ruvo {

class GotItemContent : public host::Component {
public:
    void OnCreated() override;

    void SetData(const ItemInstance& item);

private:
    /// Shows the item in the cell and returns its name.
    std::string Show(const ItemInstance& item);

    host::Ref<GameCharacterGridViewItemCell> ruvoIcon;
    host::Part<UIText> txtCount{this, "Count"};
    host::Part<host::RectTransform> iconLocator{this, "iconLocator"};
};

/// A row in the list: an item and its quantity.
struct GotItemData {
    int32_t itemID = 0;
    Def::ItemCategory Category{};
    int64_t Count = 0;
    /// The egg or creature inside the item, or null.
    std::shared_ptr<ruvo::Ruvo> Ruvo;
};

class GotItemListContent : public host::Component,
                           public IGridViewDataSourceDelegate,
                           public IGridViewDelegate {
public:
    void OnCreated() override;

    void SetData(const ItemList& items);
    /// Groups identical items, and eggs of the same species, into one row each. Hatched creatures
    /// aren't grouped.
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
