#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/BusEvent.h"

namespace ruvo {

enum class AdsResult : int32_t;
class Ruvo;
class RescueProfile;
class SimpleSocket;
struct AggressiveData;
struct ItemInstance;
struct NetLobbyInvitation;
struct SimpleChatHistoryResponse;
struct SimpleChatReceive;

/// Common events on the event bus (`NotificationHelper`).
namespace NotificationDef {

inline constexpr BusEvent<> kEventSocketStartConnect{"net/socket/startConnect"};
inline constexpr BusEvent<SimpleSocket> kEventSocketConnected{"net/socket/connected"};
/// Posted after a disconnect or a failed connection attempt. The payload is always false.
inline constexpr BusEvent<bool> kEventSocketDisconnected{"net/socket/disconnected"};
/// Posted when the server rejects a request. The payload is the error code.
inline constexpr BusEvent<std::string> kEventSocketOnError{"net/socket/error"};
inline constexpr BusEvent<SimpleChatReceive> kEventChatReceive{"net/socket/chat/receive"};
inline constexpr BusEvent<SimpleChatHistoryResponse> kEventChatHistoryReceive{
    "net/socket/chatHistory/receive"};
/// Posted when breeding produces an egg. The payload is the egg's UID.
inline constexpr BusEvent<std::string> kEventOnCoupleSuccess{"net/socket/ruvoCoupleSuccess"};
inline constexpr BusEvent<> kEventOnCoupleCutSceneEnd{"event/CoupleCutSceneEnd"};
inline constexpr BusEvent<> kEventOnCoupleViewAttribute{"net/socket/coupleViewAttribute"};
inline constexpr BusEvent<> kEventOnCoupleReGenerateAttribute{"net/socket/ReGenerateAttribute"};
inline constexpr BusEvent<> kEventOnCoupleAttributeConfirm{"net/socket/AttributeConfirm"};
inline constexpr BusEvent<> kEventOnReceiveSPRankingList{"net/socket/spRankListChanged"};
inline constexpr BusEvent<std::vector<ItemInstance>> kEventOnClaimSPRankingReward{
    "net/socket/spRankClaim"};
inline constexpr BusEvent<> kEventOnUpdateSPRankingHistory{"net/socket/spRankHistory"};
inline constexpr BusEvent<AdsResult> kEventOnAdsEnd{"event/ads/end"};
/// Posted after a screen transition. The payload is the name of the new screen.
inline constexpr BusEvent<std::string> kEventOnUIChanged{"event/ui/change"};
inline constexpr BusEvent<> kEventOnUISelectedChanged{"event/ui/main/Select"};
inline constexpr BusEvent<> kEventPlayerProfileCancel{"player/Profile/create/canceled"};
inline constexpr BusEvent<> kEventFriendOnlineStatusChange{"net/friend/onlineStatusChange"};
inline constexpr BusEvent<std::vector<AggressiveData>> kEventReceivedLobbyAggressionData{
    "net/lobby/aggression/rival/received"};
inline constexpr BusEvent<NetLobbyInvitation> kEventReceivedLobbyRivalPlayer{
    "net/lobby/receivedRivalResponse"};
inline constexpr BusEvent<std::vector<RescueProfile>> kEventSearchResqueResponse{
    "net/lobby/SearchResqueResponse"};
inline constexpr BusEvent<> kEventBoardcastBattlePush{"net/lobby/boardcastBattlePush"};
/// Posted when the matchmaking queue changes. The payload is the number of players in the queue.
inline constexpr BusEvent<int32_t> kEventWaitingQueuePush{"net/lobby/kWaitingQueuePush"};
inline constexpr BusEvent<> kEventBattlePlayerBecomeDisconnect{"net/battle/rival/disconnect"};
inline constexpr BusEvent<std::vector<std::shared_ptr<Ruvo>>> kEventReceivedReduceKidnapTime{
    "net/KidnapTime/Reduce"};
inline constexpr BusEvent<> kEventDailyLoginBonusFinish{"event/daily/finish"};
/// Posted after the player releases creatures.
inline constexpr BusEvent<> kEventOnRuvosReleased{"onSocketSellRuvoRepsonse"};

// Reserved. These events are never posted.
inline constexpr BusEvent<> kEventBattlePlayerInitData{"net/battle/player/roundinit"};
inline constexpr BusEvent<> kEventSocketConnectUndefined{"net/socket/undefined"};
inline constexpr BusEvent<> kEventSocketRecivedMessage{"net/socket/received"};
inline constexpr BusEvent<> kEventChatUserList{"net/socket/chat/userlist"};
inline constexpr BusEvent<> kEventChatBoardcast{"net/socket/chat/boardcast"};
inline constexpr BusEvent<> kEventPlayerNameChanged{"player/name/changed"};
inline constexpr BusEvent<> kEventPlayerDiamondChanged{"player/diamond/changed"};
inline constexpr BusEvent<> kEventPlayerCubeChanged{"player/cube/changed"};
inline constexpr BusEvent<> kEventPlayerMoneyChanged{"player/money/changed"};
inline constexpr BusEvent<> kEventPlayerProfileReceived{"player/Profile/received"};
inline constexpr BusEvent<> kEventSocketAccountCreateReceived{"net/account/create"};
inline constexpr BusEvent<> kEventSocketAccountLoginReceived{"net/account/login"};
inline constexpr BusEvent<> kEventSocketTransferPet{"net/account/transferpet"};
inline constexpr BusEvent<> kEventSocketGenerateOPTReceived{"net/account/otp"};
inline constexpr BusEvent<> kEventSocketFriendStatusUpdate{"net/friend/statusChange"};
inline constexpr BusEvent<> kEventSocketFriendViewBlacklist{"net/friend/viewBlacklist"};
inline constexpr BusEvent<> kEventOpenRoomResponse{"net/lobby/openRoomResponse"};
inline constexpr BusEvent<> kEventFriendInvitationLobbyPush{"net/lobby/friendInvitationLobbyPush"};
inline constexpr BusEvent<> kEventFriendInvitationReject{"net/lobby/friendInvitationReject"};
inline constexpr BusEvent<> kEventViewRankingResponse{"net/lobby/viewRanking"};
inline constexpr BusEvent<> kEventFriendInviationDataSetChanged{"invitation/dataset/change"};
inline constexpr BusEvent<> kEventBattlePlayerRoundStart{"net/battle/player/roundstart"};
inline constexpr BusEvent<> kEventBattlePlayerRoundEnd{"net/battle/player/roundend"};
inline constexpr BusEvent<> kEventBattlePlayerResult{"net/battle/player/result"};
inline constexpr BusEvent<> kEventMenuSceneIn{"scene/home/in"};
inline constexpr BusEvent<> kEventMenuSceneOut{"scene/home/out"};
inline constexpr BusEvent<> kEventAuctionListChange{"auction/update"};

}  // namespace NotificationDef
}  // namespace ruvo
