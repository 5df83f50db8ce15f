#pragma once

#include <map>

#include "definitions/AllianceRole.h"
#include "definitions/def/Social.h"
#include "wire/messages/InnerGamePacketType.h"
#include "wire/messages/OutComeRequest.h"

namespace ruvo {

struct C2SAllianceListRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAllianceListRequest;

    NullableText search;
    AllianceInviteMode invitemode{};
    int32_t offset = 0;

    static C2SAllianceListRequest Build(const std::string& search, AllianceInviteMode invitemode,
                                        int32_t offset) {
        return {{TYPE}, search, invitemode, offset};
    }

    static constexpr auto fields =
        Fields(Field("search", &C2SAllianceListRequest::search),
               Field("invitemode", &C2SAllianceListRequest::invitemode),
               Field("offset", &C2SAllianceListRequest::offset), OutComeRequest::fields);
};

struct C2SAllianceJoinRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAllianceJoinRequest;

    NullableText allianceid;

    static C2SAllianceJoinRequest Build(const std::string& allianceid) {
        return {{TYPE}, allianceid};
    }

    static constexpr auto fields =
        Fields(Field("allianceid", &C2SAllianceJoinRequest::allianceid), OutComeRequest::fields);
};

struct C2SAllianceCreateRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAllianceCreateRequest;

    NullableText alias;
    AllianceInviteMode inivitationMode{};
    NullableList<int32_t> badge;
    NullableText info;

    static C2SAllianceCreateRequest Build(const std::string& alias,
                                          AllianceInviteMode inivitationMode,
                                          const std::vector<int32_t>& badge,
                                          const std::string& info) {
        return {{TYPE}, alias, inivitationMode, badge, info};
    }

    static constexpr auto fields =
        Fields(Field("alias", &C2SAllianceCreateRequest::alias),
               Field("inivitationMode", &C2SAllianceCreateRequest::inivitationMode),
               Field("badge", &C2SAllianceCreateRequest::badge),
               Field("intro", &C2SAllianceCreateRequest::info), OutComeRequest::fields);
};

struct C2SAllianceRankingRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAllianceRankingRequest;

    int32_t offset = 0;
    bool myrank = false;

    static C2SAllianceRankingRequest Build(int32_t offset, bool myrank) {
        return {{TYPE}, offset, myrank};
    }

    static constexpr auto fields =
        Fields(Field("offset", &C2SAllianceRankingRequest::offset),
               Field("myrank", &C2SAllianceRankingRequest::myrank), OutComeRequest::fields);
};

struct C2SAllianceInfoRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAllianceInfoRequest;

    static C2SAllianceInfoRequest Build() { return {{TYPE}}; }

    static constexpr auto fields = Fields(OutComeRequest::fields);
};

struct C2SAllianceCommentRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAllianceCommentRequest;

    NullableText content;

    static C2SAllianceCommentRequest Build(const std::string& content) { return {{TYPE}, content}; }

    static constexpr auto fields =
        Fields(Field("content", &C2SAllianceCommentRequest::content), OutComeRequest::fields);
};

/// A request to change a member's role. Also used to leave the alliance and to reject an applicant.
struct C2SAllianceUpdateMemberRoleRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAllianceUpdateMemberRoleRequest;

    NullableText allianceProfileid;
    AllianceRole role{};

    static C2SAllianceUpdateMemberRoleRequest Build(const std::string& allianceProfileid,
                                                    AllianceRole role) {
        return {{TYPE}, allianceProfileid, role};
    }

    const NullableText& TargetId() const { return allianceProfileid; }

    static constexpr auto fields =
        Fields(Field("allianceProfileid", &C2SAllianceUpdateMemberRoleRequest::allianceProfileid),
               Field("role", &C2SAllianceUpdateMemberRoleRequest::role), OutComeRequest::fields);
};

/// A request to update the alliance's profile.
struct C2SAllianceInfoUpdateRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAllianceInfoEditRequest;

    /// The new values for the alliance's profile. Nil leaves a value unchanged.
    struct Info {
        IgnoredSlot alias;
        NullableText intro;
        IgnoredSlot comments;
        NullableList<int32_t> badge;
        std::optional<AllianceInviteMode> inviteMode;

        static constexpr auto fields =
            PositionalFields(Field("alias", &Info::alias), Field("intro", &Info::intro),
                             Field("comments", &Info::comments), Field("badge", &Info::badge),
                             Field("inviteMode", &Info::inviteMode));
    };
    Info values;

    using Value =
        std::variant<std::monostate, AllianceInviteMode, std::string, std::vector<int32_t>>;
    /// Creates a request from the changed values. Ignores the introduction or badge if its value
    /// has the wrong type. Throws `std::invalid_argument` if the invite mode has the wrong type.
    static C2SAllianceInfoUpdateRequest Build(
        const std::map<Def::AllianceInfoUpdateFlags, Value>& values);

    static constexpr auto fields =
        Fields(Field("values", &C2SAllianceInfoUpdateRequest::values), OutComeRequest::fields);
};

struct C2SAllianceSkillDonateRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAllianceSkillDonateRequest;

    int32_t skillid = 0, money = 0;

    static C2SAllianceSkillDonateRequest Build(int32_t skillid, int32_t money) {
        return {{TYPE}, skillid, money};
    }

    static constexpr auto fields =
        Fields(Field("skillid", &C2SAllianceSkillDonateRequest::skillid),
               Field("money", &C2SAllianceSkillDonateRequest::money), OutComeRequest::fields);
};

struct C2SAllianceDismissRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kAllianceDismissRequest;

    static C2SAllianceDismissRequest Build() { return {{TYPE}}; }

    static constexpr auto fields = Fields(OutComeRequest::fields);
};

/// An unused request type. It can't be sent, because it has no message type.
struct C2SAllianceUpdateInfoRequest {
    static constexpr auto fields = PositionalFields();
};

using AllianceRequests =
    WireTypes<C2SAllianceListRequest, C2SAllianceJoinRequest, C2SAllianceCreateRequest,
              C2SAllianceRankingRequest, C2SAllianceInfoRequest, C2SAllianceCommentRequest,
              C2SAllianceUpdateMemberRoleRequest, C2SAllianceInfoUpdateRequest::Info,
              C2SAllianceInfoUpdateRequest, C2SAllianceSkillDonateRequest,
              C2SAllianceDismissRequest, C2SAllianceUpdateInfoRequest>;

}  // namespace ruvo
