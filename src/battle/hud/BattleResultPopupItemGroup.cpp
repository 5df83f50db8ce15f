#include "battle/hud/BattleResultPopupItemGroup.h"

#include <algorithm>

#include "base/Services.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Items.h"
#include "host/objects/Templates.h"
#include "host/time/Tween.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {

void BattleResultPopupItemGroup::OnCreated() {
    RefreshStar();
}

void BattleResultPopupItemGroup::SetData(const std::vector<BattleResultItem>& items,
                                         Def::GameBattleMode mode, Def::RewardMask mask,
                                         const std::function<void()>& onComplete) {
    for (const BattleResultItem& item : items) {
        host::CreateFromTemplate("Prefab/Cell/BattleResultPopupGridViewItem",
                                 &itemLayout->GetNode())
            .Get<BattleResultPopupGridViewItem>()
            ->SetData(item.ItemID, item.Quantity);
    }
    itemLayout->GetNode().SetActive(!items.empty());
    if (mode == Def::GameBattleMode::PVPAggression) EmitTrophyParticles(items);

    const bool isDungeon = mode == Def::GameBattleMode::PVE;
    rectStarGroup->SetActive(isDungeon);
    const float top = isDungeon ? -50.0f : 30.0f;
    itemLayout->SetAnchoredPosition({itemLayout->AnchoredPosition().x, top});
    FitRewards(570 + top);
    if (isDungeon) {
        using enum Def::RewardMask;
        starActive = {HasFlag(mask, kFirstMissionClear), HasFlag(mask, kSecondRewardClear),
                      HasFlag(mask, kThirdRewardClear)};
        RefreshStar();
    }
    onComplete();
}

void BattleResultPopupItemGroup::FitRewards(float maxHeight) {
    // Widens the layout as well, because more of the smaller rewards fit into a row.
    const float width = itemLayout->Width();
    float scale = 1;
    while (itemLayout->Height() * scale > maxHeight) {
        scale *= 0.95f;
        itemLayout->SetSizeDelta({width / scale, itemLayout->SizeDelta().y});
    }
    itemLayout->GetNode().transform.SetScale(Vector3(scale));
}

void BattleResultPopupItemGroup::EmitTrophyParticles(const std::vector<BattleResultItem>& items) {
    if (!std::ranges::count(items, Def::TrophyItemId, &BattleResultItem::ItemID)) return;
    SoundManager::Instance().PlaySoundEffect(Def::SoundID::PVP_Trophy);
    // Skips the particles if they would cover other rewards.
    if (!trophyEffect || items.back().ItemID != Def::TrophyItemId) return;
    constexpr int32_t maxParticles = 60;
    trophyEffect->Emit(std::clamp(items.back().Quantity, 0, maxParticles));
}

void BattleResultPopupItemGroup::RefreshStar() {
    for (std::size_t i = 0; i < imgStars.size(); ++i) imgStars[i]->SetActive(starActive[i]);
}

void BattleResultPopupGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    itemIcon = &Def::CreateGameCharacterGridViewItemCell(*iconLocator);
}

void BattleResultPopupGridViewItem::SetData(int32_t itemId, int32_t count) {
    const ItemData& item = Service<StaticDataContainer>().GetItemData()[itemId];
    if (item.category == Def::ItemCategory::Egg) {
        itemIcon->SetEggData(item.refId);
    } else {
        itemIcon->SetItemData(itemId, true);
    }
    PlayAnimationTrophy(itemIcon->rectTransform());
    txtCount->SetText(Format("x{0:N0}", count));
}

void BattleResultPopupGridViewItem::PlayAnimationTrophy(host::RectTransform& target) {
    // The rewards pop up one after the other.
    constexpr float delay = 0.08f;
    host::Node& node = target.GetNode();
    const Vector3 scale = node.transform.Scale();
    node.transform.SetScale(scale * 0.5f);
    host::Play(host::Pause(node, delay * static_cast<float>(GetNode().SiblingIndex())),
               host::ScaleTo(node, scale, 0.3f).Ease(host::Ease::OutBounce));
}

}  // namespace ruvo
