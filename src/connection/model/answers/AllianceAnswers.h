#pragma once

#include "alliance/model/AllianceInfo.h"
#include "wire/records/AllianceRecords.h"

/// Server messages for alliances, converted to model types.
namespace ruvo {

struct S2CAllianceListResponse {
    std::vector<std::shared_ptr<SimpleAllianceInfo>> allianceInfos;
    static S2CAllianceListResponse Parse(const MPAllianceListStruct& record);
};

struct S2CAllianceJoinResponse {
    AllianceRole role{};
    /// An `AllianceInfo` for members of the alliance, or a `SimpleAllianceInfo` for applicants.
    /// Null for all other players, or if the server omits the alliance.
    std::shared_ptr<SimpleAllianceInfo> allianceInfo;
    static S2CAllianceJoinResponse Parse(const MPAllianceJoinStruct& record);
};

struct S2CAllianceCreateResponse {
    std::shared_ptr<AllianceInfo> allianceInfo;
    /// The player's new coin balance.
    int32_t money = 0;
    static S2CAllianceCreateResponse Parse(const MPAllianceCreateStruct& record);
};

struct S2CAllianceUpdatePush {
    std::shared_ptr<AllianceInfo> allianceInfo;
    static S2CAllianceUpdatePush Parse(const MPAllianceUpdatePushStruct& record);
};

struct S2CAllianceCommentResponse {
    AllianceBoardComment response;
    static S2CAllianceCommentResponse Parse(const MPAllianceCommentStruct& record);
};

struct S2CAllianceRankingResponse {
    std::vector<std::shared_ptr<SimpleAllianceInfo>> allianceInfos;
    /// Whether the list contains the alliances ranked near the player's own, rather than the
    /// top-ranked alliances.
    bool isMyRank = false;
    static S2CAllianceRankingResponse Parse(const MPAllianceRankingStruct& record);
};

/// Changes to the alliance profile. Unchanged fields are `std::nullopt`.
struct S2CAllianceInfoUpdate {
    std::optional<std::string> intro;
    std::optional<CoatOfArms> icons;
    std::optional<AllianceInviteMode> inviteMode;
    std::optional<std::string> leadername;
    std::optional<int32_t> exp, trophies;
    static S2CAllianceInfoUpdate Parse(const MPAllianceInfoUpdateStruct& record);
};

struct S2CAllianceHatchUpdate {
    RuvoList eggs;
    static S2CAllianceHatchUpdate Parse(const MPAllianceHatchUpdateStruct& record);
};

struct S2CAllianceHatchPop {
    std::vector<std::string> eggsId;
    static S2CAllianceHatchPop Parse(const MPAllianceHatchPopStruct& record);
};

struct S2CAllianceSkillDonateResponse {
    AllianceSkill skilldata;
    std::shared_ptr<AllianceProfile> donator;
    static S2CAllianceSkillDonateResponse Parse(const MPAllianceDonateStruct& record);
};

struct S2CAllianceUpdateMemberRole {
    std::vector<std::shared_ptr<AllianceProfile>> response;
    static S2CAllianceUpdateMemberRole Parse(const MPAllianceUpdateMemberRoleStruct& record);
};

}  // namespace ruvo
