#pragma once

#include "wire/messages/InnerGamePacketType.h"
#include "wire/messages/OutComeRequest.h"

/// Network requests for friends, chat, mail and rankings.
namespace ruvo {

/// A message that sends or accepts a friend request.
struct C2SAcceptFriend : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAddFriend;

    NullableText friendid;

    static C2SAcceptFriend Build(const std::string& friendid) { return {{TYPE}, friendid}; }

    const NullableText& TargetId() const { return friendid; }

    static constexpr auto fields =
        Fields(Field("friendid", &C2SAcceptFriend::friendid), OutComeRequest::fields);
};

struct C2SRemoveFriend : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kRemoveFriend;

    NullableText friendid;

    static C2SRemoveFriend Build(const std::string& friendid) { return {{TYPE}, friendid}; }

    const NullableText& TargetId() const { return friendid; }

    static constexpr auto fields =
        Fields(Field("friendid", &C2SRemoveFriend::friendid), OutComeRequest::fields);
};

struct C2SblackListFriend : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kBlacklistFriend;

    NullableText friendid;

    static C2SblackListFriend Build(const std::string& friendid) { return {{TYPE}, friendid}; }

    const NullableText& TargetId() const { return friendid; }

    static constexpr auto fields =
        Fields(Field("friendid", &C2SblackListFriend::friendid), OutComeRequest::fields);
};

/// A request to unblock a player (not to block one, despite the name).
struct C2SBlackList : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kUnBlacklistFriend;

    NullableText friendid;

    static C2SBlackList Build(const std::string& friendid) { return {{TYPE}, friendid}; }

    const NullableText& TargetId() const { return friendid; }

    static constexpr auto fields =
        Fields(Field("friendid", &C2SBlackList::friendid), OutComeRequest::fields);
};

struct C2SSearchFriend : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kSearchFriend;

    NullableText friendid;

    static C2SSearchFriend Build(const std::string& friendid) { return {{TYPE}, friendid}; }

    const NullableText& TargetId() const { return friendid; }

    static constexpr auto fields =
        Fields(Field("friendid", &C2SSearchFriend::friendid), OutComeRequest::fields);
};

struct SimpleChatSend : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kChatSend;

    /// The recipient of a private message. Set only if the channel ID is 1.
    NullableText target;
    NullableText message;
    int32_t channelid = 0;

    static SimpleChatSend Build(const std::vector<std::string>& users, const std::string& message,
                                int32_t channelid);

    static constexpr auto fields =
        Fields(Field("target", &SimpleChatSend::target), Field("message", &SimpleChatSend::message),
               Field("channelid", &SimpleChatSend::channelid), OutComeRequest::fields);
};

struct SimpleChatHistoryRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kChatHistoryRequest;

    /// Requests only messages older than this timestamp.
    int64_t timestamp = 0;

    static SimpleChatHistoryRequest Build(int64_t timestamp) { return {{TYPE}, timestamp}; }

    static constexpr auto fields =
        Fields(Field("timestamp", &SimpleChatHistoryRequest::timestamp), OutComeRequest::fields);
};

struct C2SMailListRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kMailListRequest;

    int32_t offset = 0;

    static C2SMailListRequest Build(int32_t offset) { return {{TYPE}, offset}; }

    static constexpr auto fields =
        Fields(Field("offset", &C2SMailListRequest::offset), OutComeRequest::fields);
};

struct C2SReceivedMailRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kMailOpenRequest;

    NullableText mailid;

    static C2SReceivedMailRequest Build(const std::string& mailid) { return {{TYPE}, mailid}; }

    static constexpr auto fields =
        Fields(Field("mailid", &C2SReceivedMailRequest::mailid), OutComeRequest::fields);
};

struct C2SMailClaimRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kMailClaimRequest;

    NullableList<NullableText> mailids;

    static C2SMailClaimRequest Build(const std::vector<NullableText>& mailids) {
        return {{TYPE}, mailids};
    }

    static constexpr auto fields =
        Fields(Field("mailids", &C2SMailClaimRequest::mailids), OutComeRequest::fields);
};

struct C2SPlayerRankingRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kPlayerRankingRequest;

    /// Whether to request the entries around the player's own rank instead of the top entries.
    bool myrank = false;

    static C2SPlayerRankingRequest Build(bool myrank) { return {{TYPE}, myrank}; }

    static constexpr auto fields =
        Fields(Field("myrank", &C2SPlayerRankingRequest::myrank), OutComeRequest::fields);
};

struct C2SSPRankingListRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kSPRankingRequest;

    int32_t offset = 0, scheduleid = 0;

    static C2SSPRankingListRequest Build(int32_t scheduleid, int32_t offset) {
        return {{TYPE}, offset, scheduleid};
    }

    static constexpr auto fields =
        Fields(Field("offset", &C2SSPRankingListRequest::offset),
               Field("scheduleid", &C2SSPRankingListRequest::scheduleid), OutComeRequest::fields);
};

struct C2SSPRankingClaimRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kSPRankingRankingClamRequest;

    int32_t scheduleid = 0;

    static C2SSPRankingClaimRequest Build(int32_t scheduleid) { return {{TYPE}, scheduleid}; }

    static constexpr auto fields =
        Fields(Field("scheduleid", &C2SSPRankingClaimRequest::scheduleid), OutComeRequest::fields);
};

struct C2SSPRankingHistoryRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kSPRankingHistoryRequest;

    int32_t scheduleid = 0;

    static C2SSPRankingHistoryRequest Build(int32_t scheduleid) { return {{TYPE}, scheduleid}; }

    static constexpr auto fields = Fields(
        Field("scheduleid", &C2SSPRankingHistoryRequest::scheduleid), OutComeRequest::fields);
};

using SocialRequests =
    WireTypes<C2SAcceptFriend, C2SRemoveFriend, C2SblackListFriend, C2SBlackList, C2SSearchFriend,
              SimpleChatSend, SimpleChatHistoryRequest, C2SMailListRequest, C2SReceivedMailRequest,
              C2SMailClaimRequest, C2SPlayerRankingRequest, C2SSPRankingListRequest,
              C2SSPRankingClaimRequest, C2SSPRankingHistoryRequest>;

}  // namespace ruvo
