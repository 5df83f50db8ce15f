#include "connection/model/answers/SocialAnswers.h"

#include "base/Services.h"
#include "connection/model/answers/NetBSONParser.h"
#include "player/model/ProfileManager.h"
#include "social/model/FriendsManager.h"

namespace ruvo {

using namespace NetBSONParser;

namespace {

NetLobbyInvitation ParseInvitation(const NullableText& uid) {
    auto& profiles = Service<ProfileManager>();
    if (!profiles.IsSignedIn()) return {};
    return {profiles.Me().Friends().getFriendProfile(Require(uid))};
}

}  // namespace

S2CFriendCommonResponse S2CFriendCommonResponse::Parse(const MPFriendStatusChangeStruct& record) {
    return {ParseAll(record.friends, ParseFriend)};
}

S2CFriendOnlineStatusChangePush S2CFriendOnlineStatusChangePush::Parse(
    const MPFriendOnlineChangeStruct& record) {
    return {OrEmpty(record.friendid), record.online};
}

S2CMailListResponse S2CMailListResponse::Parse(const MPMail& record) {
    return {{ParseMail(record)}};
}

S2CMailClaimResponse S2CMailClaimResponse::Parse(const MPMailClaimStruct& record) {
    return {ToStrings(record.mails), ParseAll(record.claimeditems, ParseItem)};
}

SimpleChatReceive SimpleChatReceive::Parse(const MPChatStruct& record) {
    return {{record.from, record.message, record.channelid, record.alias, record.timestamp}};
}

SimpleChatHistoryResponse SimpleChatHistoryResponse::Parse(const MPChatHistoryStruct& record) {
    return {OrEmpty(record.history)};
}

S2CLobbyRoomOpenResponse S2CLobbyRoomOpenResponse::Parse(const MPLobbyRoomOpenStruct& record) {
    return {{ParseFriend(record.rival)}};
}

S2CLobbyInvitationResponse S2CLobbyInvitationResponse::Parse(
    const MPLobbyInvitationStruct& record) {
    return {ParseInvitation(record.rivalfriend)};
}

S2CLobbyInvitationRejectResponse S2CLobbyInvitationRejectResponse::Parse(
    const MPLobbyInvitationRejectStruct& record) {
    return {ParseInvitation(record.rivalfriend)};
}

S2CPlayerRankingResponse S2CPlayerRankingResponse::Parse(const MPPlayerRankingStruct& record) {
    const auto parse = [](const MPPlayerRank& place) {
        return ParsePlayerRanking(place.info, place.rank);
    };
    return {ParseAll(record.ranks, parse), record.myrank};
}

S2CSPRankingListResponse S2CSPRankingListResponse::Parse(const MPSPRankingStruct& record) {
    return {ParseAll(record.rankData, ParseSPRanking), ParseSPRanking(record.selfRank)};
}

S2CSPRankingClaimResponse S2CSPRankingClaimResponse::Parse(const MPSPRankingClaimStruct& record) {
    return {ParseAll(record.items, ParseItem)};
}

S2CSPRankingHistoryResponse S2CSPRankingHistoryResponse::Parse(
    const MPSPRankingHistoryUpdateStruct& record) {
    return {ParseSPRankingHistory(record.history)};
}

}  // namespace ruvo
