#include "tools/play/ClientTrace.h"

#include "alliance/model/AllianceManager.h"
#include "alliance/model/GlobalAllianceManager.h"
#include "base/Text.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Dungeons.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "dungeons/model/QuestManager.h"
#include "economy/model/AuctionManager.h"
#include "host/ui/Text.h"
#include "player/model/ProfileManager.h"
#include "social/model/FriendsManager.h"
#include "social/model/GlobalPlayerRankManager.h"
#include "social/model/LobbyController.h"
#include "social/model/MailsManager.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

namespace {

constexpr std::string_view busEvents[] = {NotificationDef::kEventSocketOnError,
                                          NotificationDef::kEventChatReceive,
                                          NotificationDef::kEventChatHistoryReceive,
                                          NotificationDef::kEventOnCoupleSuccess,
                                          NotificationDef::kEventOnCoupleViewAttribute,
                                          NotificationDef::kEventOnCoupleReGenerateAttribute,
                                          NotificationDef::kEventOnCoupleAttributeConfirm,
                                          NotificationDef::kEventOnReceiveSPRankingList,
                                          NotificationDef::kEventOnClaimSPRankingReward,
                                          NotificationDef::kEventOnUpdateSPRankingHistory,
                                          NotificationDef::kEventFriendOnlineStatusChange,
                                          NotificationDef::kEventReceivedLobbyAggressionData,
                                          NotificationDef::kEventReceivedLobbyRivalPlayer,
                                          NotificationDef::kEventSearchResqueResponse,
                                          NotificationDef::kEventBoardcastBattlePush,
                                          NotificationDef::kEventWaitingQueuePush,
                                          NotificationDef::kEventBattlePlayerBecomeDisconnect,
                                          NotificationDef::kEventReceivedReduceKidnapTime,
                                          NotificationDef::kEventOnRuvosReleased};

std::string_view GetPropertyName(PlayerProperty property) {
    switch (property) {
        case PlayerProperty::Level:
            return "Level";
        case PlayerProperty::Resources:
            return "Resources";
        case PlayerProperty::Gems:
            return "Gems";
        case PlayerProperty::Coins:
            return "Coins";
        case PlayerProperty::AggressionCount:
            return "AggressionCount";
        case PlayerProperty::ShieldTimeStamp:
            return "ShieldTimeStamp";
        case PlayerProperty::Trophies:
            return "Trophies";
    }
    return "?";
}

std::string Describe(const Ruvo& ruvo) {
    const RuvoShiftValue& uv = ruvo.RuvoUV();
    return Format("species {0}, exp {1}, LP {2}, status {3}, shifts {4}/{5}/{6}/{7}/{8}",
                  ruvo.SpeciesId(), ruvo.Exp(), ruvo.LP(), static_cast<int32_t>(ruvo.Status()),
                  uv.fvHP, uv.fvAttack, uv.fvDefense, uv.fvAbilityAttack, uv.fvAbilityDefense);
}

std::string Describe(const AllianceManager& manager) {
    const auto& alliance = manager.CurrentAlliance();
    const std::string role = Format("role {0}", static_cast<int32_t>(manager.AllianceRole()));
    if (!alliance) return role;
    std::string text = Format("{0} \"{1}\", {2}", alliance->alias, alliance->intro, role);
    if (const auto info = manager.GetFullInfo()) {
        text += Format(", {0} members, {1} requests, {2} comments, {3} eggs", info->member.Count(),
                       info->invitations.Count(), info->comments.size(), info->eggs.size());
        for (const auto& [id, skill] : info->skills) {
            if (skill.exp > 0) text += Format(", skill {0}: {1}", id, skill.exp);
        }
    }
    return text;
}

}  // namespace

ClientTrace::ClientTrace() {
    auto& bus = NotificationHelper::Instance();
    for (const std::string_view name : busEvents) {
        subscriptions.push_back(bus.getNotificationEventList(name).Subscribe(
            [this, name](const AnyRef& data) { LogEvent(name, data); }));
    }
    const auto logOnEvent = [this](auto& event, const char* line) {
        subscriptions.push_back(event.Subscribe([this, line](const auto&...) { LogLine(line); }));
    };
    logOnEvent(Service<AuctionManager>().OnAuctionListChanged, "notified: market");
    logOnEvent(Service<AuctionManager>().OnAuctionSelfListChanged, "notified: own offers");
    logOnEvent(Service<GlobalAllianceManager>().OnGlobalAllianceDataSetChanged,
               "notified: alliances");
    logOnEvent(Service<GlobalPlayerRankManager>().onChangedPlayerRanking, "notified: ranking");
    logOnEvent(Service<LobbyController>().OnLobbyReceivedInvitation, "notified: invitation");
    subscriptions.push_back(
        HUDController::Instance().OnPushHUD.Subscribe([this](HUD& popup) { LogPopup(popup); }));

    auto& profiles = Service<ProfileManager>();
    subscriptions.push_back(profiles.OnSignedIn.Subscribe([this](Player& player, const auto&) {
        LogLine("notified: signed in");
        SubscribeToPlayer(player);
    }));
    if (profiles.IsSignedIn()) SubscribeToPlayer(profiles.Me());
    lastState = GetCurrentState();
}

void ClientTrace::SubscribeToPlayer(Player& player) {
    playerSubscriptions.clear();
    const auto logOnEvent = [this](auto& event, const char* line) {
        playerSubscriptions.push_back(
            event.Subscribe([this, line](const auto&...) { LogLine(line); }));
    };
    playerSubscriptions.push_back(
        player.OnPlayerPropertyChanged.Subscribe([this](PlayerProperty property, int32_t value) {
            LogLine(Format("notified: {0} {1}", GetPropertyName(property), value));
        }));
    logOnEvent(player.OnPlayerNameChanged, "notified: name");
    logOnEvent(player.OnPlayerInventoryChanged, "notified: items");
    logOnEvent(player.Ruvos().OnRuvoChanged, "notified: creatures");
    logOnEvent(player.Friends().OnFriendsChanged, "notified: friends");
    logOnEvent(player.Mails().OnMailDatasetChanged, "notified: mails");
    logOnEvent(player.Quests().OnQuestStateChanged, "notified: quests");
    logOnEvent(player.Alliance().OnAllianceStatusChanged, "notified: membership");
    logOnEvent(player.Alliance().OnAllianceMemberChanged, "notified: members");
    logOnEvent(player.Alliance().OnAllianceMemberRoleChanged, "notified: member");
    logOnEvent(player.Alliance().OnAllianceInfoChanged, "notified: alliance");
}

ClientTrace::State ClientTrace::GetCurrentState() {
    State state;
    auto& profiles = Service<ProfileManager>();
    if (!profiles.IsSignedIn()) return state;
    Player& me = profiles.Me();
    const auto add = [&](std::string name, const auto& value) {
        state[std::move(name)] = Format("{0}", value);
    };
    add("scene", SceneManager::Instance().getCurrentSceneName());
    for (const std::string_view scene :
         {Def::kGamePrisonCarCutScene, Def::GameGetNewCharacterCutScene, Def::GameCoupleCutScene}) {
        if (Service<host::Scenes>().Find(scene)) add("cutscene", std::string(scene));
    }
    add("name", me.Alias());
    add("coins", me.Money());
    add("gems", me.Gems());
    add("experience", me.Exp());
    add("trophies", me.Trophies());
    add("streak", me.PVPWinCombos());
    add("invasions", me.AggressionCount());
    add("shield", me.ShieldTimeStamp());
    add("creature places", me.MaxCharacterCapacity());
    add("partner places", me.MaxCoupleCapacity());
    add("alliance", Describe(me.Alliance()));
    for (const auto& ruvo : me.Ruvos().GetAllRuvo())
        add("creature " + ruvo->UID(), Describe(*ruvo));
    for (const auto& ruvo : me.OnceRuvos().GetAll()) add("partner " + ruvo->UID(), Describe(*ruvo));
    for (const auto& item : me.Inventory().GetAll())
        add(Format("item {0}", item->id), item->quantity);
    for (const auto& mail : me.Mails().getMails()) add("mail " + mail->id, mail->title);
    for (const int32_t id : me.GetFinishPopupTutorial())
        add(Format("tutorial {0}", id), "finished");
    using enum Friend::FriendRelationShip;
    for (const auto relation :
         {kRelationRequest, kRelationWaiting, kRelationAcept, kRelationBadList}) {
        for (const auto& friendInfo : me.Friends().GetFriends(relation)) {
            add("friend " + friendInfo->UniqueIdentitifer(),
                Format("{0}, relationship {1}{2}", friendInfo->Alias(),
                       static_cast<int32_t>(relation), friendInfo->IsOnline() ? ", online" : ""));
        }
    }
    for (const QuestGroup& group : me.Quests().GetQuests()) {
        for (const auto& quest : group.quests) {
            add(Format("quest {0}", quest->Id()),
                Format("{0}/{1}, state {2}", quest->Current(), quest->RequiredProgress(),
                       static_cast<int32_t>(quest->State())));
        }
    }
    for (const DungeonEventData& row : Service<StaticDataContainer>().DungeonEventDataList()) {
        if (const auto* const open = me.CompleteDungeon().GetUnlockEventData(row.eventgroup)) {
            add(Format("event group {0}", row.eventgroup),
                Format("{0} chapters open", open->openChapterIdList.size()));
        }
    }
    for (const auto& [uid, offer] : Service<AuctionManager>().GetMySellList()) {
        add("own offer " + uid, offer.price);
    }
    return state;
}

namespace {

std::vector<std::string> SplitByComma(const std::string& value) {
    std::vector<std::string> parts;
    for (std::size_t begin = 0; begin < value.size();) {
        const std::size_t end = std::min(value.find(", ", begin), value.size());
        parts.push_back(value.substr(begin, end - begin));
        begin = end + 2;
    }
    return parts;
}

/// Returns the parts that differ, each with its old and new value.
std::string DescribeChanges(const std::string& previous, const std::string& now) {
    const auto old = SplitByComma(previous), current = SplitByComma(now);
    if (old.size() != current.size()) return previous + " -> " + now;
    std::string text;
    for (std::size_t i = 0; i < old.size(); ++i) {
        if (old[i] == current[i]) continue;
        text += (text.empty() ? "" : ", ") + old[i] + " -> " + current[i];
    }
    return text;
}

}  // namespace

void ClientTrace::LogChanges() {
    State newState = GetCurrentState();
    for (const auto& [name, value] : newState) {
        const auto previous = lastState.find(name);
        if (previous == lastState.end()) {
            lines.push_back(name + ": " + value);
        } else if (previous->second != value) {
            lines.push_back(name + ": " + DescribeChanges(previous->second, value));
        }
    }
    for (const auto& [name, value] : lastState) {
        if (!newState.contains(name)) lines.push_back(name + ": gone");
    }
    lastState = std::move(newState);
}

void ClientTrace::LogLine(std::string line) {
    LogChanges();
    lines.push_back(std::move(line));
}

void ClientTrace::LogEvent(std::string_view name, const AnyRef& data) {
    std::string line = "event: " + std::string(name);
    if (const auto* text = data.As<std::string>()) line += " " + *text;
    if (const auto* number = data.As<int32_t>()) line += Format(" {0}", *number);
    LogLine(std::move(line));
}

void ClientTrace::LogPopup(const HUD& popup) {
    std::string line = "popup: " + popup.GetNode().Name();
    for (const char* path : {"Bg/Title", "Bg/ContentContainer/Container/Text"}) {
        const host::Node* const node = popup.GetNode().Find(path);
        const auto* const text = node ? node->Get<host::Text>() : nullptr;
        if (text && !text->GetText().empty()) line += " \"" + text->GetText() + "\"";
    }
    LogLine(std::move(line));
}

std::vector<std::string> ClientTrace::TakeLines() {
    LogChanges();
    return std::exchange(lines, {});
}

}  // namespace ruvo
