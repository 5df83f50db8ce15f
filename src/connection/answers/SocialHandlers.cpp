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

/// True for confirmed friends. The friends list also contains other players, such as those with a
/// pending request.
bool IsFriend(const NetLobbyInvitation& invitation) {
    return invitation.rival &&
           invitation.rival->RelationShip() == Friend::FriendRelationShip::kRelationAcept;
}

}  // namespace

// Friends

void onSocketFriendStatusChange(const S2CFriendCommonResponse& message) {
    Me().Friends().updateFriends(message.friends);
}

void onSocketReceivedFriendOnlineStatusChange(const S2CFriendOnlineStatusChangePush& message) {
    if (const auto profile = Me().Friends().getFriendProfile(message.frienduuid)) {
        profile->SetIsOnline(message.isonline, Service<ServerTime>().NowTicks());
    }
    PostEvent(NotificationDef::kEventFriendOnlineStatusChange);
}

// The lobby

void onSocketReceivedOpenRoomResponse(const S2CLobbyRoomOpenResponse& message) {
    PostEvent(NotificationDef::kEventReceivedLobbyRivalPlayer, message.response);
}

void onSocketReceivedLobbyInvitation(const S2CLobbyInvitationResponse& message) {
    if (!IsFriend(message.response)) return;
    auto& lobby = Service<LobbyController>();
    lobby.addInvitation(message.response);
    lobby.setCurrentInvitation(message.response);
}

void onSocketReceivedRejectRoomResponse(const S2CLobbyInvitationRejectResponse& message) {
    // Ignores players who aren't in the friends list.
    if (!message.response.rival) return;
    auto& lobby = Service<LobbyController>();
    const std::string& uuid = message.response.rival->UniqueIdentitifer();
    const bool isWaiting = lobby.IsWaitingForFriend(uuid), isInvited = lobby.HasInvitation(uuid);
    // The server also sends this message if a rival leaves after being found.
    const bool isRival = lobby.IsInLobby() && lobby.isShowingRival && uuid == lobby.OpponentUuid();
    if (!IsFriend(message.response) && !isWaiting && !isInvited && !isRival) return;
    const bool isBusy = ((lobby.IsInLobby() || lobby.isShowingRival) && !isWaiting) ||
                        SceneManager::Instance().getCurrentSceneName() == Def::SceneMainGame2;
    // This also notifies the popup that is waiting for the friend. The popup then leaves the lobby.
    lobby.removeInvitation(message.response);
    if (isRival) return PostEvent(NotificationDef::kEventBattlePlayerBecomeDisconnect);
    // Players who are busy with another opponent aren't interrupted.
    if (isBusy) return;
    // `isWaiting` is also true after the player has accepted an invitation.
    const std::string_view text =
        isWaiting && !isInvited ? "pvp/receive/rejectInvite/disc" : "pvp/receive/cancelInvite/disc";
    ShowMessage("pvp/receive/rejectInvite/title",
                Format(LanguageMgr::getText(text), message.response.rival->Alias()));
    lobby.QuitLobby();
}

void onSocketBroadcastInvitation() {
    const auto& profiles = Service<ProfileManager>();
    const bool isFree = Service<LobbyController>().IsGlobalInviteOn() && !IsInTutorial() &&
                        profiles.IsSignedIn() && !profiles.Me().LastCoupleRecord() &&
                        profiles.Me().ResumeDungeonID() == 0;
    if (isFree) PostEvent(NotificationDef::kEventBoardcastBattlePush);
}

void onSocketReceivedWaitingQueuePush(const MPWaitingQueueStruct& message) {
    PostEvent(NotificationDef::kEventWaitingQueuePush, message.waitingCount);
}

void onSocketSearchAggressionResponse(const S2CLobbySearchAggressionResponse& message) {
    Me().SetGems(message.gems);
    PostEvent(NotificationDef::kEventReceivedLobbyAggressionData, message.response);
}

void onSocketReceivedResqueSearchResponse(const S2CSearchResqueResponse& message) {
    const std::vector<RescueProfile> captors(message.rival.begin(), message.rival.end());
    PostEvent(NotificationDef::kEventSearchResqueResponse, captors);
}

// Rankings

void onSocketReceivedPlayerRankingResponse(const S2CPlayerRankingResponse& message) {
    Service<GlobalPlayerRankManager>().AddRange(message.datas, message.isMyRank);
}

void onSocketReceivedSPRankingListResponse(const S2CSPRankingListResponse& message) {
    Service<SPRankingMgr>().OnReceiveRankingList(message.rankData, message.selfRank);
}

void onSocketReceivedSPRankingClaimResponse(const S2CSPRankingClaimResponse& message) {
    Def::PushGotItemHUD(message.items, {}, "gotItem/title");
    Service<SPRankingMgr>().OnClaimReward(message.items);
    Me().UpdateItems(Me().AdjustItemQuantity(message.items));
}

void onSocketReceivedSPRankingHistoryResponse(const S2CSPRankingHistoryResponse& message) {
    Me().SPRankHistory().AddHistory({message.history});
}

}  // namespace ruvo
