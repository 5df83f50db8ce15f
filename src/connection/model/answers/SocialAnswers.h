#pragma once

#include "social/model/Mail.h"
#include "social/model/Rivals.h"
#include "social/model/SPRankingData.h"
#include "wire/records/ChatRecords.h"
#include "wire/records/SocialRecords.h"

/// Server messages for friends, mail, chat, the lobby and rankings.
namespace ruvo {

struct S2CFriendCommonResponse {
    FriendList friends;
    static S2CFriendCommonResponse Parse(const MPFriendStatusChangeStruct& record);
};

struct S2CFriendOnlineStatusChangePush {
    std::string frienduuid;
    bool isonline = false;
    static S2CFriendOnlineStatusChangePush Parse(const MPFriendOnlineChangeStruct& record);
};

struct S2CMailListResponse {
    MailList mails;
    static S2CMailListResponse Parse(const MPMail& record);
};

struct S2CMailClaimResponse {
    std::vector<std::string> mailid;
    ItemList items;
    static S2CMailClaimResponse Parse(const MPMailClaimStruct& record);
};

struct SimpleChatReceive {
    ChatMessage response;
    static SimpleChatReceive Parse(const MPChatStruct& record);
};

struct SimpleChatHistoryResponse {
    std::vector<ChatMessage> response;
    static SimpleChatHistoryResponse Parse(const MPChatHistoryStruct& record);
};

struct S2CLobbyRoomOpenResponse {
    NetLobbyInvitation response;
    static S2CLobbyRoomOpenResponse Parse(const MPLobbyRoomOpenStruct& record);
};

struct S2CLobbyInvitationResponse {
    NetLobbyInvitation response;
    static S2CLobbyInvitationResponse Parse(const MPLobbyInvitationStruct& record);
};

struct S2CLobbyInvitationRejectResponse {
    NetLobbyInvitation response;
    static S2CLobbyInvitationRejectResponse Parse(const MPLobbyInvitationRejectStruct& record);
};

struct S2CPlayerRankingResponse {
    std::vector<PublicProfile> datas;
    /// Whether the list contains the players ranked near the current player, rather than the
    /// top-ranked players.
    bool isMyRank = false;
    static S2CPlayerRankingResponse Parse(const MPPlayerRankingStruct& record);
};

struct S2CSPRankingListResponse {
    std::vector<SPRankingData> rankData;
    SPRankingData selfRank;
    static S2CSPRankingListResponse Parse(const MPSPRankingStruct& record);
};

struct S2CSPRankingClaimResponse {
    ItemList items;
    static S2CSPRankingClaimResponse Parse(const MPSPRankingClaimStruct& record);
};

struct S2CSPRankingHistoryResponse {
    SPRankingHistoryData history;
    static S2CSPRankingHistoryResponse Parse(const MPSPRankingHistoryUpdateStruct& record);
};

}  // namespace ruvo
