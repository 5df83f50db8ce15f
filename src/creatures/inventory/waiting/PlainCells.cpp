#include "creatures/inventory/waiting/PlainCells.h"

#include "base/Text.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"

namespace ruvo {

void GeneralCharacterHandBookGridViewItem::setData(const RuvoData& species) {
    icon->SetSprite(Def::GetBattleRuvoIcon(species.id));
    text->SetText(Def::GetRuvoName(species.id));
}

void InventoryItemGridViewItem::SetData(const ItemInstance& item) {
    imgIcon->SetSprite(Def::GetItemIcon(item.id));
    txtCount->SetText(Format("x{0}", item.quantity));
}

}  // namespace ruvo
