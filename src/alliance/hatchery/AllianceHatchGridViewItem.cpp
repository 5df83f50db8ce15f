#include "alliance/hatchery/AllianceHatchGridViewItem.h"

#include <cmath>

#include "creatures/GameCharacterGridViewItemCell.h"

namespace ruvo {

void AllianceHatchGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    for (int i = 0; i < eggCapacity; ++i) {
        const host::Node* const nest = Def::CreateGameCell(HatchEggSlot::path, *nestAnchors[i]);
        eggSlotList[i] = nest->Get<HatchEggSlot>();
        // The page handles clicks itself, so that it can still be swiped.
        eggSlotList[i]->SetActiveButton(false);
    }
}

void AllianceHatchGridViewItem::SetData(std::span<const std::shared_ptr<Ruvo>> eggs,
                                        int newNestCount) {
    nestCount = newNestCount;
    const float side = std::abs(nestAnchors[1]->AnchoredPosition().x);
    for (int i = 0; i < eggCapacity; ++i) {
        const float x = IsAloneInRow(i) ? 0 : i % nestsPerRow == 0 ? -side : side;
        nestAnchors[i]->SetAnchoredPosition({x, nestAnchors[i]->AnchoredPosition().y});
        eggSlotList[i]->GetNode().SetActive(i < newNestCount);
        const Ruvo* const egg = std::cmp_less(i, eggs.size()) ? eggs[i].get() : nullptr;
        eggSlotList[i]->SetData(egg, egg ? Def::HatchNestType::Guild : Def::HatchNestType::Self);
    }
}

std::optional<int> AllianceHatchGridViewItem::FindNestAt(Vector2 point) const {
    const Vector2 size = rectTransform().Size();
    if (point.x < 0 || point.y < 0 || point.x >= size.x || point.y >= size.y) return std::nullopt;
    const int firstInRow = point.y >= size.y / 2 ? nestsPerRow : 0;
    const int nest = firstInRow + (point.x >= size.x / 2 && !IsAloneInRow(firstInRow) ? 1 : 0);
    return nest < nestCount ? std::optional(nest) : std::nullopt;
}

}  // namespace ruvo
