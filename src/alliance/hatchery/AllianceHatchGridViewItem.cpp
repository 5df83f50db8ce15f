#include "alliance/hatchery/AllianceHatchGridViewItem.h"

#include "base/Text.h"
#include "creatures/GameCharacterGridViewItemCell.h"

namespace ruvo {

void AllianceHatchGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    for (int i = 0; i < eggCapacity; ++i) {
        auto* const locator = GetComp<host::RectTransform>(Format("Locator{0}", i));
        const host::Node* const nest = Def::CreateGameCell(HatchEggSlot::path, *locator);
        eggSlotList[i] = nest->Get<HatchEggSlot>();
        // The page is touched, so that it can still be swiped.
        eggSlotList[i]->SetActiveButton(false);
    }
}

void AllianceHatchGridViewItem::SetData(std::span<const std::shared_ptr<Ruvo>> eggs, int nests) {
    for (int i = 0; i < eggCapacity; ++i) {
        eggSlotList[i]->GetNode().SetActive(i < nests);
        const Ruvo* const egg = std::cmp_less(i, eggs.size()) ? eggs[i].get() : nullptr;
        eggSlotList[i]->SetData(egg, egg ? Def::HatchNestType::Guild : Def::HatchNestType::Self);
    }
}

std::optional<int> AllianceHatchGridViewItem::FindNest(Vector2 point) const {
    const Vector2 size = rectTransform().Size();
    if (point.x < 0 || point.y < 0 || point.x >= size.x || point.y >= size.y) return std::nullopt;
    const int nest = (point.x >= size.x / 2 ? 1 : 0) + (point.y >= size.y / 2 ? 2 : 0);
    return eggSlotList[nest]->GetNode().IsActive() ? std::optional(nest) : std::nullopt;
}

}  // namespace ruvo
