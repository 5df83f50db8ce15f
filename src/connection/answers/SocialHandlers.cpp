#include "base/Text.h"
#include "connection/answers/Effects.h"
#include "connection/answers/Handlers.h"
#include "connection/model/answers/BattleAnswers.h"
#include "connection/model/answers/SocialAnswers.h"
#include "core/NotificationDef.h"
#include "definitions/ServerTime.h"
#include "definitions/def/Screens.h"
#include "economy/model/UnfinishedEgg.h"
#include "player/model/ProfileManager.h"
#include "social/model/FriendsManager.h"
#include "social/model/GlobalPlayerRankManager.h"
#include "social/model/LobbyController.h"
#include "social/model/RescueProfile.h"
#include "social/model/SPRankingMgr.h"
#include "tutorial/model/PopupTutorialMgr.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

namespace {

/// The player knows others, too, such as who has only asked to be a friend.
bool IsFriend(const NetLobbyInvitation& invitation) {
    return invitation.rival &&
           invitation.rival->RelationShip() == Friend::FriendRelationShip::kRelationAcept;
}

}  // namespace

// Friends

void onSocketFriendStatusChange(const S2CFriendCommonResponse& answer) {
    Me().Friends().updateFriends(answer.friends);
}

void onSocketReceivedFriendOnlineStatusChange(const S2CFriendOnlineStatusChangePush& answer) {
    if (const auto known = Me().Friends().getFriendProfile(answer.frienduuid)) {
        known->SetIsOnline(answer.isonline, Service<ServerTime>().NowTicks());
    }
    Post(NotificationDef::kEventFriendOnlineStatusChange);
}

// The lobby

void onSocketReceivedOpenRoomResponse(const S2CLobbyRoomOpenResponse& answer) {
    Post(NotificationDef::kEventReceivedLobbyRivalPlayer, answer.response);
}

void onSocketReceivedLobbyInvitation(const S2CLobbyInvitationResponse& answer) {
    if (!IsFriend(answer.response)) return;
    auto& lobby = Service<LobbyController>();
    lobby.addInvitation(answer.response);
    lobby.setCurrentInvitation(answer.response);
}

void onSocketReceivedRejectRoomResponse(const S2CLobbyInvitationRejectResponse& answer) {
    // A stranger has nothing to reject.
    if (!answer.response.rival) return;
    auto& lobby = Service<LobbyController>();
    const std::string& uuid = answer.response.rival->UniqueIdentitifer();
    const bool isWaiting = lobby.IsWaitingFor(uuid), isInvited = lobby.HasInvitation(uuid);
    // The rival who was found may leave with this word, too.
    const bool isRival = lobby.IsInLobby() && lobby.isShowingRival && uuid == lobby.RivalUuid();
    if (!IsFriend(answer.response) && !isWaiting && !isInvited && !isRival) return;
    const bool isBusy = ((lobby.IsInLobby() || lobby.isShowingRival) && !isWaiting) ||
                        SceneManager::Instance().getCurrentSceneName() == Def::SceneMainGame2;
    // The popup that waits for the friend leaves the lobby here.
    lobby.removeInvitation(answer.response);
    if (isRival) return Post(NotificationDef::kEventBattlePlayerBecomeDisconnect);
    // Who plays with somebody else need not know.
    if (isBusy) return;
    // Who has accepted an invitation waits, too.
    const std::string_view text =
        isWaiting && !isInvited ? "pvp/receive/rejectInvite/disc" : "pvp/receive/cancelInvite/disc";
    Tell("pvp/receive/rejectInvite/title",
         Format(LanguageMgr::getText(text), answer.response.rival->Alias()));
    lobby.QuitLobby();
}

void onSocketBoardcastInvitation() {
    const auto& profiles = Service<ProfileManager>();
    const bool isFree = Service<LobbyController>().IsGlobalInviteOn() && !IsInTutorial() &&
                        profiles.IsSignedIn() && !profiles.Me().LastCoupleRecord() &&
                        profiles.Me().ResumeDungeonID() == 0;
    if (isFree) Post(NotificationDef::kEventBoardcastBattlePush);
}

void onSocketReceivedWaitingQueuePush(const MPWaitingQueueStruct& answer) {
    Post(NotificationDef::kEventWaitingQueuePush, answer.waitingCount);
}

void onSocketSearchAggressionResponse(const S2CLobbySearchAggressionResponse& answer) {
    Me().SetGems(answer.gem);
    Post(NotificationDef::kEventReceivedLobbyAggressionData, answer.response);
}

void onSocketReceivedResqueSearchResponse(const S2CSearchResqueResponse& answer) {
    const std::vector<RescueProfile> captors(answer.rival.begin(), answer.rival.end());
    Post(NotificationDef::kEventSearchResqueResponse, captors);
}

// Rankings

void onSocketReceivedPlayerRankingResponse(const S2CPlayerRankingResponse& answer) {
    Service<GlobalPlayerRankManager>().AddRange(answer.datas, answer.isMyRank);
}

void onSocketReceivedSPRankingListResponse(const S2CSPRankingListResponse& answer) {
    Service<SPRankingMgr>().OnReceiveRankingList(answer.rankData, answer.selfRank);
}

void onSocketReceivedSPRankingClaimResponse(const S2CSPRankingClaimResponse& answer) {
    Def::PushGotItemHUD(answer.items, {}, "gotItem/title");
    Service<SPRankingMgr>().OnClaimReward(answer.items);
    Me().UpdateItems(Me().AdjustItemQuantity(answer.items));
}

void onSocketReceivedSPRankingHistoryResponse(const S2CSPRankingHistoryResponse& answer) {
    Me().SPRankHistory().AddHistory({answer.history});
}

}  // namespace ruvo
