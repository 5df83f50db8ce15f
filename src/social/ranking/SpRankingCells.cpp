#include "social/ranking/SpRankingCells.h"

#include <algorithm>

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Items.h"
#include "economy/Purchases.h"
#include "social/model/SPRankingMgr.h"

namespace ruvo {

namespace {

const ItemData& GetRewardItem(const SPRankingRewardItem& reward) {
    return Service<StaticDataContainer>().GetItemData()[reward.id];
}

}  // namespace

void SpRankingGridViewItem::OnCreated() {
    PlayerRankGridViewItem::OnCreated();
    trophy->SetActive(false);
}

void SpRankingGridViewItem::SetData(const PublicProfile& player, Def::SPRankingType type,
                                    int32_t eventValue) {
    PlayerRankGridViewItem::SetData(player);
    const std::string key = Format("monthly/type{0}/rankinfo", static_cast<int32_t>(type));
    txtEventValue->SetText(Format("{0}: {1}", LanguageMgr::getText(key), eventValue));
}

void SpRankingRewardSubItem::RefreshView(const SPRankingRewardItem& reward) {
    using enum Def::ItemCategory;
    const ItemData& item = GetRewardItem(reward);
    const std::string name =
        reward.ruvoPID == -1 ? Def::GetItemName(reward.id) : Def::GetRuvoName(reward.ruvoPID);
    txtLabel->SetText(Format("{0} x{1:N0}", name, reward.amount));
    const bool isEgg = item.category == Egg, isCreature = item.category == RuvoSnapshot;
    rectIcon->SetActive(!isEgg && !isCreature);
    rectEgg->SetActive(isEgg);
    ruvoIcon->GetNode().SetActive(isCreature);
    if (isCreature) return ruvoIcon->setRuvoStaticData(item.refId);
    (isEgg ? imgEgg : imgIcon)->SetSprite(Def::GetItemIcon(reward.id));
}

void SpRankingRewardGridPreview::SetData(const std::vector<SPRankingRewardItem>& items) {
    const auto subItem = itemContainer->GetAllInChildren<SpRankingRewardSubItem>();
    for (std::size_t i = 0; i < subItem.size(); ++i) {
        subItem[i]->GetNode().SetActive(i < items.size());
        if (i < items.size()) subItem[i]->RefreshView(items[i]);
    }
}

void SpRankingRewardGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    imgBg->SetSprite(Service<CCSpriteController>().getSpriteByName("Common_Board_01"));
    Listen(btnClaim->Clicked, [this] { OnClickClaim(); });
}

void SpRankingRewardGridViewItem::SetData(const SPRankingRewardStaticData& data,
                                          Def::SPRankingStatus status) {
    constexpr int32_t framedTierCount = 4;
    const auto& sprites = Service<CCSpriteController>();
    cacheStatus = status;
    currrentData = data;
    imgFrame->GetNode().SetActive(data.rewardOrder < framedTierCount);
    imgFrame->SetSprite(sprites.getSpriteByName(Format("UI_Rank_Border_{0}", data.rewardOrder)));
    txtRank->SetText(
        Format(data.minRange == data.maxRange ? " {0}" : " {0}-{1}", data.minRange, data.maxRange));
    const bool hasImage = !data.rewardImage.empty();
    normalGroup->GetNode().SetActive(!hasImage);
    previewGroup->GetNode().SetActive(hasImage);
    if (sprites.CheckNameExist(data.rewardImage)) {
        imgPreview->SetSprite(sprites.getSpriteByName(data.rewardImage));
    }
    (hasImage ? previewGroup : normalGroup)->SetData(data.reward);
    UpdateClaimButton();
}

void SpRankingRewardGridViewItem::UpdateClaimButton() {
    using enum Def::SPRankingStatus;
    btnClaim->GetNode().SetActive(cacheStatus != NoReward);
    btnClaim->SetInteractable(cacheStatus == NotClaim);
    btnClaim->setText(LanguageMgr::getText(cacheStatus == Calculating ? "monthly/counting"
                                           : cacheStatus == Claimed   ? "monthly/claimed"
                                                                      : "monthly/btn/claim"));
}

void SpRankingRewardGridViewItem::OnClickClaim() {
    if (cacheStatus != Def::SPRankingStatus::NotClaim) return;
    const auto hasRoom = [](const SPRankingRewardItem& reward) {
        return Def::EnsureRoomFor(reward.id);
    };
    if (std::ranges::all_of(currrentData.reward, hasRoom)) {
        Service<SPRankingMgr>().RequestClaimReward();
    }
}

}  // namespace ruvo
