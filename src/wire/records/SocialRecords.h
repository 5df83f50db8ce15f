#pragma once

#include "wire/records/ItemRecords.h"

/// Record types for server messages about friends, mail, the lobby, the market and rankings.
namespace ruvo {

struct MPFriendStruct {
    NullableText uuid, alias;
    int32_t petid = 0, exp = 0, lastlogintimestamp = 0, teamscore = 0, relationShip = 0;
    bool isonline = false;
    int32_t playerTitle = 0, trophy = 0;

    static constexpr auto fields = Fields(
        Field("uuid", &MPFriendStruct::uuid), Field("alias", &MPFriendStruct::alias),
        Field("petid", &MPFriendStruct::petid), Field("kxp", &MPFriendStruct::exp),
        Field("lastlogintimestamp", &MPFriendStruct::lastlogintimestamp),
        Field("teamscore", &MPFriendStruct::teamscore),
        Field("relationship", &MPFriendStruct::relationShip),
        Field("isonline", &MPFriendStruct::isonline), Field("title", &MPFriendStruct::playerTitle),
        Field("trophies", &MPFriendStruct::trophy));
};

struct MPFriendStatusChangeStruct {
    NullableList<MPFriendStruct> friends;

    static constexpr auto fields = Fields(Field("friends", &MPFriendStatusChangeStruct::friends));
};

struct MPFriendOnlineChangeStruct {
    NullableText friendid;
    bool online = false;

    static constexpr auto fields = Fields(Field("friendid", &MPFriendOnlineChangeStruct::friendid),
                                          Field("online", &MPFriendOnlineChangeStruct::online));
};

struct MPMail {
    NullableText uid;
    /// The title's localisation key.
    NullableText title;
    /// `desc` is the localisation key of the message text. `efrom` is the sender's name.
    NullableText desc, efrom;
    NullableList<std::optional<MPItemInstance>> items;
    NullableList<NullableText> parameters;
    int64_t expiredate = 0, createdate = 0;

    static constexpr auto fields =
        Fields(Field("uid", &MPMail::uid), Field("title", &MPMail::title),
               Field("desc", &MPMail::desc), Field("efrom", &MPMail::efrom),
               Field("items", &MPMail::items), Field("parameters", &MPMail::parameters),
               Field("expiredate", &MPMail::expiredate), Field("createdate", &MPMail::createdate));
};

struct MPMailClaimStruct {
    NullableList<NullableText> mails;
    NullableList<std::optional<MPItemInstance>> claimeditems;

    static constexpr auto fields = Fields(Field("mailids", &MPMailClaimStruct::mails),
                                          Field("claimeditems", &MPMailClaimStruct::claimeditems));
};

struct MPLobbyRoomOpenStruct {
    MPFriendStruct rival;

    static constexpr auto fields = Fields(Field("rival", &MPLobbyRoomOpenStruct::rival));
};

struct MPLobbyInvitationStruct {
    NullableText rivalfriend;

    static constexpr auto fields = Fields(Field("rival", &MPLobbyInvitationStruct::rivalfriend));
};

struct MPLobbyInvitationRejectStruct {
    NullableText rivalfriend;

    static constexpr auto fields =
        Fields(Field("uuid", &MPLobbyInvitationRejectStruct::rivalfriend));
};

struct MPWaitingQueueStruct {
    int32_t waitingCount = 0;

    static constexpr auto fields =
        Fields(Field("waitingCount", &MPWaitingQueueStruct::waitingCount));
};

/// One of the player's own market listings.
struct MPAuctionItemStruct {
    NullableText uid;
    int32_t price = 0;

    static constexpr auto fields = Fields(Field("uid", &MPAuctionItemStruct::uid),
                                          Field("price", &MPAuctionItemStruct::price));
};

/// A market listing as seen by potential buyers.
struct MPAuctionSellerStruct {
    int32_t price = 0, timeStamp = 0;
    std::optional<MPRuvoSnapshot> snapshot;

    static constexpr auto fields = Fields(Field("price", &MPAuctionSellerStruct::price),
                                          Field("timeStamp", &MPAuctionSellerStruct::timeStamp),
                                          Field("ruvo", &MPAuctionSellerStruct::snapshot));
};

/// A market listing as seen by its seller.
struct MPAuctionBuyerStruct {
    int32_t price = 0;
    std::optional<MPRuvoStruct> ruvo;

    static constexpr auto fields = Fields(Field("price", &MPAuctionBuyerStruct::price),
                                          Field("ruvo", &MPAuctionBuyerStruct::ruvo));
};

struct MPAuctionSellItemStruct {
    bool isCancel = false;
    MPAuctionBuyerStruct buyer;
    int32_t money = 0;

    static constexpr auto fields = Fields(Field("isCancel", &MPAuctionSellItemStruct::isCancel),
                                          Field("auctionBuyer", &MPAuctionSellItemStruct::buyer),
                                          Field("money", &MPAuctionSellItemStruct::money));
};

struct MPAuctionSearchItemStruct {
    NullableList<MPAuctionSellerStruct> auctionSellers;

    static constexpr auto fields =
        Fields(Field("auctionSellers", &MPAuctionSearchItemStruct::auctionSellers));
};

struct MPAuctionBuyItemStruct {
    int32_t money = 0;
    std::optional<MPRuvoSnapshot> ruvoSnapshot;

    static constexpr auto fields =
        Fields(Field("money", &MPAuctionBuyItemStruct::money),
               Field("ruvosnapshot", &MPAuctionBuyItemStruct::ruvoSnapshot));
};

struct MPPlayerRankProfile {
    NullableText uid, alias;
    int32_t exp = 0, petId = 0, teamScore = 0, trophies = 0, title = 0;

    static constexpr auto fields =
        Fields(Field("uid", &MPPlayerRankProfile::uid), Field("alias", &MPPlayerRankProfile::alias),
               Field("kxp", &MPPlayerRankProfile::exp), Field("petId", &MPPlayerRankProfile::petId),
               Field("teamScore", &MPPlayerRankProfile::teamScore),
               Field("trophies", &MPPlayerRankProfile::trophies),
               Field("title", &MPPlayerRankProfile::title));
};

struct MPPlayerRank {
    int32_t rank = 0;
    MPPlayerRankProfile info;

    static constexpr auto fields =
        Fields(Field("rank", &MPPlayerRank::rank), Field("info", &MPPlayerRank::info));
};

struct MPPlayerRankingStruct {
    NullableList<MPPlayerRank> ranks;
    /// Whether the list contains the entries around the player's own rank instead of the top
    /// entries.
    bool myrank = false;

    static constexpr auto fields = Fields(Field("datas", &MPPlayerRankingStruct::ranks),
                                          Field("myrank", &MPPlayerRankingStruct::myrank));
};

struct MPSPRankingData {
    MPPlayerRankProfile info;
    int32_t rank = 0, value = 0;

    static constexpr auto fields =
        Fields(Field("info", &MPSPRankingData::info), Field("rank", &MPSPRankingData::rank),
               Field("value", &MPSPRankingData::value));
};

struct MPSPRankingStruct {
    NullableList<MPSPRankingData> rankData;
    MPSPRankingData selfRank;

    static constexpr auto fields = Fields(Field("rankData", &MPSPRankingStruct::rankData),
                                          Field("selfRank", &MPSPRankingStruct::selfRank));
};

struct MPSPRankingClaimStruct {
    NullableList<std::optional<MPItemInstance>> items;

    static constexpr auto fields = Fields(Field("items", &MPSPRankingClaimStruct::items));
};

struct MPSPRankingHistoryStruct {
    int32_t scheduleid = 0, status = 0, rank = 0, value = 0;

    static constexpr auto fields =
        Fields(Field("scheduleid", &MPSPRankingHistoryStruct::scheduleid),
               Field("status", &MPSPRankingHistoryStruct::status),
               Field("rank", &MPSPRankingHistoryStruct::rank),
               Field("value", &MPSPRankingHistoryStruct::value));
};

struct MPSPRankingHistoryUpdateStruct {
    MPSPRankingHistoryStruct history;

    static constexpr auto fields =
        Fields(Field("history", &MPSPRankingHistoryUpdateStruct::history));
};

using SocialRecords =
    WireTypes<MPFriendStruct, MPFriendStatusChangeStruct, MPFriendOnlineChangeStruct, MPMail,
              MPMailClaimStruct, MPLobbyRoomOpenStruct, MPLobbyInvitationStruct,
              MPLobbyInvitationRejectStruct, MPWaitingQueueStruct, MPAuctionItemStruct,
              MPAuctionSellerStruct, MPAuctionBuyerStruct, MPAuctionSellItemStruct,
              MPAuctionSearchItemStruct, MPAuctionBuyItemStruct, MPPlayerRankProfile, MPPlayerRank,
              MPPlayerRankingStruct, MPSPRankingData, MPSPRankingStruct, MPSPRankingClaimStruct,
              MPSPRankingHistoryStruct, MPSPRankingHistoryUpdateStruct>;

}  // namespace ruvo
