#include "home/HomeDefaultLayer.h"

#include <numeric>

#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/CCSpriteController.h"
#include "definitions/ServerTime.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Dungeons.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "dungeons/model/QuestManager.h"
#include "economy/items/ShieldHUD.h"
#include "home/town/MenuScene3D.h"
#include "player/model/ProfileManager.h"
#include "social/model/ChatController.h"
#include "social/model/FriendsManager.h"
#include "social/model/MailsManager.h"
#include "social/model/SPRankingMgr.h"
#include "ui/env/EnvReplaceMgr.h"
#include "ui/env/HomeReplaceEnv.h"
#include "ui/popups/HUDController.h"
#include "ui/widgets/Badge.h"

namespace ruvo {

namespace {

constexpr int unitFontSize = 26;
/// A red that is legible on a dark background.
constexpr host::Color warningRed{1, 0.76f, 0.76f, 1};

std::string FormatPercent(float fraction) {
    return Format("{0:0}%", fraction * 100);
}

}  // namespace

void HomeDefaultLayer::OnCreated() {
    UIBaseView::OnCreated();
    Listen(btnShield->Clicked, [] { OpenPopup<ShieldHUD>(); });
    Player& me = Me();
    Listen(me.Friends().OnFriendsChanged, [this](const FriendList&) { OnFriendsDatasetChanged(); });
    Listen(me.Mails().OnMailDatasetChanged, [this](const MailList&) { OnMailsDatasetChanged(); });
    Listen(me.OnPlayerPropertyChanged, [this](PlayerProperty, int32_t) { OnShieldTimeChanged(); });
    Listen(me.Quests().OnQuestStateChanged, [this](const QuestList&) {
        OnQuestStateChanged();
        // An event starts and ends together with its missions.
        UpdateEventData();
    });
}

void HomeDefaultLayer::OnEnabled() {
    auto& chat = Service<ChatController>();
    ListenWhileEnabled(chat.OnChatRecivedNewMessage,
                       [this](const ChatMessage&, bool) { UpdateChatBadge(); });
    ListenWhileEnabled(chat.OnChatChannelChanged, [this](int32_t) { UpdateChatBadge(); });
    KeepWhileEnabled(NotificationHelper::Instance().On(
        NotificationDef::kEventOnUpdateSPRankingHistory, [this] { OnRankingsChanged(); }));
}

void HomeDefaultLayer::Show() {
    UIBaseView::Show();
    auto& environments = EnvReplaceMgr::Instance();
    const auto* const current = environments.GetCurrent();
    if (!current || current->environmentKey != Def::HomeDefaultLayer) {
        environments.PushEnv(Def::HomeDefaultLayer);
    }
    auto* const homeEnv = dynamic_cast<HomeReplaceEnv*>(environments.GetCurrent());
    if (homeEnv && playCamEffect) homeEnv->ActiveCamMask(1);
    if (const auto* const town = MenuScene3D::TryGetInstance()) town->PopAll();
    OnShieldTimeChanged();
    OnFriendsDatasetChanged();
    OnMailsDatasetChanged();
    OnQuestStateChanged();
    OnRankingsChanged();
    UpdateChatBadge();
    UpdateEventData();
}

void HomeDefaultLayer::OnViewDidShow() {
    UIBaseView::OnViewDidShow();
    auto* const homeEnv = dynamic_cast<HomeReplaceEnv*>(EnvReplaceMgr::Instance().GetCurrent());
    if (homeEnv && std::exchange(playCamEffect, false)) homeEnv->PlayCamEffect();
}

void HomeDefaultLayer::OnLangChanged(LanguageMgr::LanguageType) {
    OnShieldTimeChanged();
    UpdateEventData();
}

void HomeDefaultLayer::Hide() {
    UIBaseView::Hide();
    playCamEffect = true;
}

void HomeDefaultLayer::UpdateChatBadge() {
    const int32_t count =
        Service<ChatController>().GetChannel(ChatController::kChatRoomBoardcast).unreadedCount;
    txtChat->SetText(count > 0 ? std::to_string(count) : "");
    SetBadgeVisible(chatBadge, count > 0);
}

void HomeDefaultLayer::OnFriendsDatasetChanged() {
    using enum Friend::FriendRelationShip;
    const auto friendRequests = Me().Friends().GetFriends(kRelationWaiting);
    btnFriend->setText(friendRequests.empty() ? "" : std::to_string(friendRequests.size()));
    SetBadgeVisible(friendBadge, !friendRequests.empty());
}

void HomeDefaultLayer::OnMailsDatasetChanged() {
    SetBadgeVisible(imgMailNotice, Me().Mails().GetCount() > 0);
}

void HomeDefaultLayer::OnQuestStateChanged() {
    const int32_t rewards = Me().Quests().GetCompletedQuestCount();
    SetBadgeVisible(imgMissionNotice, rewards > 0);
    auto* const count = imgMissionNotice ? imgMissionNotice->GetInChildren<UIText>() : nullptr;
    if (count) count->SetText(std::to_string(rewards));
}

void HomeDefaultLayer::OnRankingsChanged() {
    const auto& contests = Service<SPRankingMgr>();
    SetBadgeVisible(rankingBadge,
                    Me().SPRankHistory().HasUnclaimedReward(contests.GetViewableScheduleIds()));
}

void HomeDefaultLayer::OnShieldTimeChanged() {
    shieldTimeStamp = Me().ShieldTimeStamp();
    shieldCountDown = true;
    txtShieldTime->SetColor(*host::ParseColor("#E4CF6AFF"));
    UpdateShieldTime();
}

void HomeDefaultLayer::OnFixedFrame() {
    if (shieldCountDown) UpdateShieldTime();
}

void HomeDefaultLayer::UpdateShieldTime() {
    const int64_t now = Service<ServerTime>().NowTicks();
    if (shieldTimeStamp < now) {
        shieldCountDown = false;
        txtShieldTime->SetColor(warningRed);
        txtShieldTime->SetText(LanguageMgr::getText("home/shield/activate"));
        return;
    }
    txtShieldTime->SetText(LanguageMgr::GetTimeFormat(shieldTimeStamp - now, unitFontSize));
}

void HomeDefaultLayer::UpdateEventData() {
    const auto& data = Service<StaticDataContainer>();
    const auto& progress = Me().CompleteDungeon();
    const int32_t id = data.GetActiveEventId();
    const ConditionalDungeonData* const record = id < 1 ? nullptr : progress.GetUnlockEventData(id);
    const DungeonEventData* const event = data.GetDungeonEventDataByEventGroup(id);
    btnEvent->GetNode().SetActive(record && event);
    if (!record || !event) return;

    txtDropRate->SetText(FormatPercent(record->droprate));
    if (event->type == Def::DungeonEventType::Challenge) {
        txtEventTitle->SetText(LanguageMgr::getText("home/eventTitle/type/1"));
        txtEventCompleteRate->SetText("");
        imgEventProgress->SetFillAmount(record->droprate);
    } else {
        int32_t total = 0, completedCount = 0;
        for (const DungeonChapterData* const chapter : data.getEventDungeonDataByEventId(id)) {
            total += static_cast<int32_t>(chapter->levels.size());
            completedCount += progress.CountDungeonMissionComplete(chapter->chapterId);
        }
        Log::Info(Format("[Event Quest Status] {0} / {1} ", completedCount, total));
        const float fraction =
            total > 0 ? static_cast<float>(completedCount) / static_cast<float>(total) : 0;
        const bool isHunt = event->type == Def::DungeonEventType::Collect;
        txtEventTitle->SetText(LanguageMgr::getText(
            isHunt ? "home/eventTitle/type/0" : Format("dungeon/chapter/{0}", event->chapter)));
        txtEventCompleteRate->SetText(FormatPercent(fraction));
        imgEventProgress->SetFillAmount(fraction);
    }
    const auto icon =
        Service<CCSpriteController>().getSpriteByName("event_dungeon_icon_" + std::to_string(id));
    if (!icon) return;
    imgEventIcon->SetSprite(icon);
    imgEventIcon->SetNativeSize();
}

}  // namespace ruvo
