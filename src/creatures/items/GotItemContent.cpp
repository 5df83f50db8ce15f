#include "creatures/items/GotItemContent.h"

#include <algorithm>

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/Formulas.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Items.h"

namespace ruvo {

namespace {

bool IsCreature(Def::ItemCategory category) {
    return Def::FindInventoryType(category).has_value();
}

bool IsEgg(const Ruvo* ruvo) {
    return ruvo && ruvo->Status() == RuvoStatus::kLocateEgg;
}

/// Returns the name of the egg or creature, or the item's name if `ruvo` is null.
std::string GetDisplayName(int32_t itemId, const Ruvo* ruvo) {
    if (!ruvo) return Def::GetItemName(itemId);
    return IsEgg(ruvo) ? Def::GetEggName(ruvo->FindEggRate()) : Def::GetRuvoName(ruvo->SpeciesId());
}

}  // namespace

void GotItemContent::OnCreated() {
    ruvoIcon = &Def::CreateGameCharacterGridViewItemCell(*iconLocator);
}

void GotItemContent::SetData(const ItemInstance& item) {
    txtCount->SetText(Format("{0} x{1:N0}", Show(item), item.quantity));
}

std::string GotItemContent::Show(const ItemInstance& item) {
    const auto category = Service<StaticDataContainer>().GetItemData()[item.id].category;
    if (!IsCreature(category)) {
        ruvoIcon->SetItemData(item.id, true);
        return Def::GetItemName(item.id);
    }
    const Ruvo* const ruvo = item.extra.get();
    if (category == Def::ItemCategory::RuvoSnapshot) {
        ruvoIcon->SetJailRuvo(ruvo);
    } else if (IsEgg(ruvo) || (!ruvo && category == Def::ItemCategory::Egg)) {
        ruvoIcon->SetEggData(ruvo);
    } else {
        ruvoIcon->setData(item.extra, Def::SortingOptions::Level, false);
        if (!ruvo) ruvoIcon->SetUnknownSelectedRuvo(true);
    }
    return GetDisplayName(item.id, ruvo);
}

void GotItemListContent::OnCreated() {
    gridview->SetDelegates(*this);
}

void GotItemListContent::SetData(const ItemList& items) {
    dataList = GroupList(items);
    gridview->removeAllItem();
    gridview->refreshLayout(true);
}

std::vector<GotItemData> GotItemListContent::GroupList(const ItemList& items) {
    std::vector<GotItemData> rows;
    for (const ItemInstance& item : items) {
        const auto isSameKind = [&](const GotItemData& row) {
            if (row.Category != item.category || row.itemID != item.id) return false;
            if (!IsCreature(item.category)) return true;
            return IsEgg(item.extra.get()) && IsEgg(row.Ruvo.get()) &&
                   row.Ruvo->SpeciesId() == item.extra->SpeciesId();
        };
        const auto existingRow = std::ranges::find_if(rows, isSameKind);
        if (existingRow == rows.end()) {
            rows.push_back({item.id, item.category, item.quantity, item.extra});
        } else {
            existingRow->Count += item.quantity;
        }
    }
    return rows;
}

std::string GotItemListContent::GetItemName(const GotItemData& row) {
    return GetDisplayName(row.itemID, IsCreature(row.Category) ? row.Ruvo.get() : nullptr);
}

GridViewItem& GotItemListContent::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell = grid.AcquireCell<GotItemGridViewItem>("Prefab/Cell/GotItemListGridViewItem");
    const auto index = static_cast<std::size_t>(idx);
    if (index < dataList.size()) {
        const GotItemData& row = dataList[index];
        cell.SetText(GetItemName(row), Format("x{0:N0}", row.Count));
    }
    return cell;
}

void GotItemGridViewItem::SetText(std::string_view name, std::string_view count) {
    txtName->SetText(name);
    txtCount->SetText(count);
}

}  // namespace ruvo
