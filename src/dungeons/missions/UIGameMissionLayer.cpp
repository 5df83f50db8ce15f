#include "dungeons/missions/UIGameMissionLayer.h"

#include <algorithm>

#include "base/Services.h"
#include "base/Text.h"
#include "creatures/SkillDetailHUD.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Formulas.h"
#include "definitions/Names.h"
#include "definitions/UIExtraData.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Items.h"
#include "dungeons/chapters/DungeonSelectLayer.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "player/model/ProfileManager.h"
#include "ui/screens/UIHolder.h"
#include "ui/widgets/Badge.h"

namespace ruvo {

namespace {

/// Returns the egg's grade. `egg.uv` contains the inherited attribute bonuses in the server's
/// order.
int32_t GetEggGrade(const RewardData& egg) {
    std::array<int32_t, 5> shifts{};
    for (std::size_t i = 0; i < std::min(shifts.size(), egg.uv.size()); ++i) {
        shifts[static_cast<std::size_t>(Def::ConvertToClientAttr(static_cast<int32_t>(i)))] =
            egg.uv[i];
    }
    return Def::FindEggRate(shifts, egg.items.refId);
}

/// The comparator for the quest list. Claimable quests come first, claimed ones last, and the
/// others are sorted by progress.
bool IsListedBefore(const std::shared_ptr<Quest>& a, const std::shared_ptr<Quest>& b) {
    const auto rank = [](const Quest& quest) {
        const float fraction = static_cast<float>(quest.Current()) /
                               static_cast<float>(std::max(1, quest.RequiredProgress()));
        return std::tuple(quest.State() != QuestState::kClear,
                          quest.State() == QuestState::kRewarded, -fraction);
    };
    return rank(*a) < rank(*b);
}

bool HasClaimableReward(const QuestList& quests) {
    return std::ranges::count(quests, QuestState::kClear, &Quest::State) > 0;
}

}  // namespace

void UIGameMissionGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    reward = &Def::CreateGameCharacterGridViewItemCell(*rewardAnchor);
    reward->GetNode().SetSiblingIndex(0);
    Listen(actionButton->Clicked, [this] {
        if (onClick) onClick(*quest);
    });
    Listen(rewardButton->Clicked, [this] { ShowRewardDescription(); });
}

void UIGameMissionGridViewItem::SetData(const std::shared_ptr<Quest>& value) {
    quest = value;
    txtTitle->SetText(quest->GetLangTitle());
    descriptionText->SetText(quest->GetLangDescription());
    progress->SetRange(0, static_cast<float>(quest->RequiredProgress()));
    progress->SetValue(static_cast<float>(quest->Current()));
    progressText->SetText(Format("{0} / {1}", quest->Current(), quest->RequiredProgress()));
    ShowReward();
    ShowQuestState();
}

void UIGameMissionGridViewItem::ShowReward() {
    const RewardData* const data = quest->Reward();
    const bool hasReward = data && data->items.category != Def::ItemCategory::None;
    rewardAnchor->GetNode().SetActive(hasReward);
    for (host::RectTransform* const text : {&*titleArea, &descriptionText->GetRectTransform(),
                                            host::RectTransform::Of(&progress->GetNode())}) {
        text->SetOffsets({hasReward ? 146 : 32, text->OffsetMin().y}, text->OffsetMax());
    }
    if (!hasReward) return;
    amountText->SetText(Format("x{0:N0}", data->items.amount));
    switch (data->items.category) {
        case Def::ItemCategory::Egg:
            reward->SetEggData(GetEggGrade(*data));
            break;
        case Def::ItemCategory::Ruvo:
        case Def::ItemCategory::RuvoSnapshot:
            reward->setRuvoStaticData(data->items.refId);
            break;
        default:
            reward->SetItemData(data->items.id, false);
    }
}

void UIGameMissionGridViewItem::ShowQuestState() {
    const QuestState state = quest->State();
    const bool isClear = state == QuestState::kClear;
    const bool isOpen = isClear || state == QuestState::kPending;
    const bool isRewarded = state == QuestState::kRewarded;
    const auto& colors = Service<UIExtraData>();
    using enum Def::UiColorCode;
    background->SetColor(colors.GetUiColorCode(isOpen ? commonLightBack : commondarkBack));
    foreground->SetColor(colors.GetUiColorCode(isOpen ? commonLightFront : commondarkFront));
    reward->GetNode().SetActive(!isRewarded);
    amountText->GetNode().SetActive(!isRewarded);
    claimedLabel->SetActive(isRewarded);
    completedLabel->SetActive(isRewarded);
    rewardButton->SetInteractable(isOpen);
    actionButton->GetNode().SetActive(isOpen);
    actionButtonImage->SetSprite(Service<CCSpriteController>().getSpriteByName(
        isClear ? "Common_Btn_ConfirmPay" : "Common_Btn_Cancel"));
    actionButtonText->SetTextKey(isClear ? "mission/claim" : "mission/challenge");
    claimAnimator->SetParameter("IsPlay", isClear);
}

void UIGameMissionGridViewItem::ShowRewardDescription() {
    const ItemData& item = quest->Reward()->items;
    Def::PushSkillDetailHud(
        rewardAnchor->GetNode(),
        Format("{0} × {1:N0}\n{2}", Def::GetItemName(item.id), item.amount,
               LanguageMgr::getText(Format("quest/reward_desc/{0}", quest->Id()))));
}

void UIGameMissionLayer::OnCreated() {
    UIBaseView::OnCreated();
    questGrid->SetDelegates(*this);
    for (host::Toggle* const tab : {&*tgDaily, &*tgChallenge}) {
        Listen(tab->ValueChanged, [this](bool isOn) {
            if (isOn) RefreshView(true);
        });
    }
}

void UIGameMissionLayer::OnEnabled() {
    ListenWhileEnabled(Me().Quests().OnQuestStateChanged,
                       [this](const QuestList&) { RefreshView(false); });
}

void UIGameMissionLayer::Show() {
    UIBaseView::Show();
    RefreshView(true);
}

GridViewItem& UIGameMissionLayer::gridViewDidCreateItem(GridView&, int idx) {
    auto& cell = questGrid->AcquireCell<UIGameMissionGridViewItem>(
        "Prefab/Cell/GameMissionLayerGridViewItem");
    cell.onClick = [this](const Quest& quest) { OnQuestClicked(quest); };
    if (idx < numberOfItems(*questGrid)) cell.SetData(quests[static_cast<std::size_t>(idx)]);
    return cell;
}

void UIGameMissionLayer::RefreshView(bool resetPos) {
    const QuestManager& questManager = Me().Quests();
    const QuestList daily = questManager.getDailyQuests();
    QuestList event;
    for (const QuestGroup& group : questManager.getEventQuests()) {
        event.insert(event.end(), group.quests.begin(), group.quests.end());
    }
    SetBadgeVisible(dailyBadge, HasClaimableReward(daily));
    SetBadgeVisible(eventBadge, HasClaimableReward(event));
    quests = tgDaily->IsOn() ? daily : event;
    std::erase_if(quests, [](const auto& quest) {
        return quest->isExpire() && quest->State() != QuestState::kClear;
    });
    std::ranges::stable_sort(quests, IsListedBefore);
    questGrid->reloadData(resetPos);
}

void UIGameMissionLayer::OnQuestClicked(const Quest& quest) {
    if (quest.State() == QuestState::kClear) return quest.Claim();
    if (quest.State() != QuestState::kPending) return;
    Dictionary chapter;
    const auto* const event =
        Me().CompleteDungeon().GetUnlockEventData(quest.StaticData().catagroy);
    if (event && !event->openChapterIdList.empty()) {
        chapter.Set(DungeonSelectLayer::kOpenDungeon, event->openChapterIdList.back());
    }
    switch (quest.Type()) {
        case QuestType::completeDungeon:
        case QuestType::gain3Star:
        case QuestType::killNumEnemy:
            Holder()->Push(Def::DungeonSelectLayer);
            break;
        case QuestType::enterPVP:
            Holder()->Push(Def::GameInvitationLayer);
            break;
        case QuestType::couple:
            Holder()->Push(Def::GameCoupleLayer);
            break;
        case QuestType::sumLevelUp:
            Holder()->Push(Def::GameInventoryLayer);
            break;
        case QuestType::sumCompleteDungeon:
        case QuestType::sumGain3Star:
        case QuestType::sumKillEnemy:
        case QuestType::comboCount:
        case QuestType::completeEvent:
            Holder()->Push(Def::DungeonSelectLayer, chapter);
            break;
    }
}

}  // namespace ruvo
