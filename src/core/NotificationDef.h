#pragma once

#include <string_view>

/// The names of the events on the bus.
namespace ruvo::NotificationDef {

inline constexpr std::string_view kEventSocketStartConnect = "net/socket/startConnect";
inline constexpr std::string_view kEventSocketConnected = "net/socket/connected";
inline constexpr std::string_view kEventSocketDisconnected = "net/socket/disconnected";
inline constexpr std::string_view kEventSocketOnError = "net/socket/error";
inline constexpr std::string_view kEventChatReceive = "net/socket/chat/receive";
inline constexpr std::string_view kEventChatHistoryReceive = "net/socket/chatHistory/receive";
inline constexpr std::string_view kEventOnCoupleSuccess = "net/socket/ruvoCoupleSuccess";
inline constexpr std::string_view kEventOnCoupleCutSceneEnd = "event/CoupleCutSceneEnd";
inline constexpr std::string_view kEventOnCoupleViewAttribute = "net/socket/coupleViewAttribute";
inline constexpr std::string_view kEventOnCoupleReGenerateAttribute =
    "net/socket/ReGenerateAttribute";
inline constexpr std::string_view kEventOnCoupleAttributeConfirm = "net/socket/AttributeConfirm";
inline constexpr std::string_view kEventOnReceiveSPRankingList = "net/socket/spRankListChanged";
inline constexpr std::string_view kEventOnClaimSPRankingReward = "net/socket/spRankClaim";
inline constexpr std::string_view kEventOnUpdateSPRankingHistory = "net/socket/spRankHistory";
inline constexpr std::string_view kEventOnAdsEnd = "event/ads/end";
inline constexpr std::string_view kEventOnUIChanged = "event/ui/change";
inline constexpr std::string_view kEventOnUISelectedChanged = "event/ui/main/Select";
inline constexpr std::string_view kEventPlayerProfileCancel = "player/Profile/create/canceled";
inline constexpr std::string_view kEventFriendOnlineStatusChange = "net/friend/onlineStatusChange";
inline constexpr std::string_view kEventReceivedLobbyAggressionData =
    "net/lobby/aggression/rival/received";
inline constexpr std::string_view kEventReceivedLobbyRivalPlayer =
    "net/lobby/receivedRivalResponse";
inline constexpr std::string_view kEventSearchResqueResponse = "net/lobby/SearchResqueResponse";
inline constexpr std::string_view kEventBoardcastBattlePush = "net/lobby/boardcastBattlePush";
inline constexpr std::string_view kEventWaitingQueuePush = "net/lobby/kWaitingQueuePush";
inline constexpr std::string_view kEventBattlePlayerBecomeDisconnect =
    "net/battle/rival/disconnect";
inline constexpr std::string_view kEventBattlePlayerInitData = "net/battle/player/roundinit";
inline constexpr std::string_view kEventReceivedReduceKidnapTime = "net/KidnapTime/Reduce";
inline constexpr std::string_view kEventDailyLoginBonusFinish = "event/daily/finish";

// Nothing posts these yet.
inline constexpr std::string_view kEventSocketConnectUndefined = "net/socket/undefined";
inline constexpr std::string_view kEventSocketRecivedMessage = "net/socket/received";
inline constexpr std::string_view kEventChatUserList = "net/socket/chat/userlist";
inline constexpr std::string_view kEventChatBoardcast = "net/socket/chat/boardcast";
inline constexpr std::string_view kEventPlayerNameChanged = "player/name/changed";
inline constexpr std::string_view kEventPlayerDiamondChanged = "player/diamond/changed";
inline constexpr std::string_view kEventPlayerCubeChanged = "player/cube/changed";
inline constexpr std::string_view kEventPlayerMoneyChanged = "player/money/changed";
inline constexpr std::string_view kEventPlayerProfileReceived = "player/Profile/received";
inline constexpr std::string_view kEventSocketAccountCreateReceived = "net/account/create";
inline constexpr std::string_view kEventSocketAccountLoginReceived = "net/account/login";
inline constexpr std::string_view kEventSocketTransferPet = "net/account/transferpet";
inline constexpr std::string_view kEventSocketGenerateOPTReceived = "net/account/otp";
inline constexpr std::string_view kEventSocketFriendStatusUpdate = "net/friend/statusChange";
inline constexpr std::string_view kEventSocketFriendViewBlacklist = "net/friend/viewBlacklist";
inline constexpr std::string_view kEventOpenRoomResponse = "net/lobby/openRoomResponse";
inline constexpr std::string_view kEventFriendInvitationLobbyPush =
    "net/lobby/friendInvitationLobbyPush";
inline constexpr std::string_view kEventFriendInvitationReject = "net/lobby/friendInvitationReject";
inline constexpr std::string_view kEventViewRankingResponse = "net/lobby/viewRanking";
inline constexpr std::string_view kEventFriendInviationDataSetChanged = "invitation/dataset/change";
inline constexpr std::string_view kEventBattlePlayerRoundStart = "net/battle/player/roundstart";
inline constexpr std::string_view kEventBattlePlayerRoundEnd = "net/battle/player/roundend";
inline constexpr std::string_view kEventBattlePlayerResult = "net/battle/player/result";
inline constexpr std::string_view kEventMenuSceneIn = "scene/home/in";
inline constexpr std::string_view kEventMenuSceneOut = "scene/home/out";
inline constexpr std::string_view kEventAuctionListChange = "auction/update";

}  // namespace ruvo::NotificationDef
