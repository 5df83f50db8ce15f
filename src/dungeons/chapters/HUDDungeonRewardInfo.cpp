#include "dungeons/chapters/HUDDungeonRewardInfo.h"

#include <set>

#include "base/Services.h"
#include "base/Text.h"
#include "battle/hud/BattleResultPopupItemGroup.h"
#include "creatures/GameCharacterGridViewItemCell.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Items.h"
#include "host/objects/Templates.h"

namespace ruvo {

namespace {

using Def::ItemCategory::Coins, Def::ItemCategory::Gems, Def::ItemCategory::None;

const ItemData& GetRewardItem(int32_t rewardId) {
    return Service<StaticDataContainer>().Rewards()[rewardId].items;
}

}  // namespace

void HUDDungeonRewardInfo::setData(const Dictionary& datas) {
    level = datas.Get(kDungeon).value_or(level);
}

void HUDDungeonRewardInfo::Show() {
    HUD::Show();
    if (!level) return;
    RefreshFirstReward();
    RefreshFixReward();
    RefreshRandomReward();
    // Limits the list to the height of the screen minus a margin. Longer lists scroll.
    constexpr float verticalMargin = 540;
    const float maxHeight = host::RectTransform::Of(&GetNode())->Height() - verticalMargin;
    view->SetSizeDelta({view->SizeDelta().x, std::min(content->Height(), maxHeight)});
}

void HUDDungeonRewardInfo::RefreshFirstReward() {
    for (const int32_t id : level->firstReward) {
        host::CreateFromTemplate("Prefab/Cell/BattleResultPopupGridViewItem", &*firstReward)
            .Get<BattleResultPopupGridViewItem>()
            ->SetData(GetRewardItem(id).id, GetRewardItem(id).amount);
    }
    firstRewardGroup->SetActive(!level->firstReward.empty());
}

void HUDDungeonRewardInfo::RefreshFixReward() {
    txtExp->SetText(Format("+{0:N0}", level->rewardExp));
    const auto coins = std::ranges::find(level->rewardItems, Coins,
                                         [](int32_t id) { return GetRewardItem(id).category; });
    txtCoin->SetText(
        Format("+{0}", coins == level->rewardItems.end() ? 0 : GetRewardItem(*coins).amount));
}

void HUDDungeonRewardInfo::RefreshRandomReward() {
    std::set<int32_t> displayedItemIds;
    for (const int32_t id : level->rewardItems) {
        const ItemData& item = GetRewardItem(id);
        const bool isOther =
            item.category != None && item.category != Coins && item.category != Gems;
        if (!isOther || !displayedItemIds.insert(item.id).second) continue;
        auto& cell = Def::CreateGameCharacterGridViewItemCell(*randomRewardContainer);
        if (item.category == Def::ItemCategory::Ruvo) {
            cell.setRuvoStaticData(item.refId);
        } else {
            cell.SetItemData(item.id, true);
        }
    }
    randomRewardGroup->SetActive(!displayedItemIds.empty());
}

}  // namespace ruvo
