#pragma once

#include "wire/records/BattleRecords.h"

/// Record types for server messages about alliances and their members.
namespace ruvo {

/// The fields shared by `MPSimpleAllianceInfoStruct` and `MPAllianceInfo`.
struct MPAllianceInfoBase {
    NullableText uid, alias;
    /// The leader's name.
    NullableText owner;
    int32_t inivitationMode = 0, exp = 0;
    NullableText intro;
    int32_t membercount = 0, trophies = 0;
    NullableList<int32_t> badge;

    static constexpr auto fields =
        Fields(Field("uid", &MPAllianceInfoBase::uid), Field("alias", &MPAllianceInfoBase::alias),
               Field("owner", &MPAllianceInfoBase::owner),
               Field("inivitationMode", &MPAllianceInfoBase::inivitationMode),
               Field("axp", &MPAllianceInfoBase::exp), Field("intro", &MPAllianceInfoBase::intro),
               Field("membercount", &MPAllianceInfoBase::membercount),
               Field("trophies", &MPAllianceInfoBase::trophies),
               Field("badge", &MPAllianceInfoBase::badge));
};

struct MPSimpleAllianceInfoStruct : MPAllianceInfoBase {
    static constexpr auto fields = Fields(MPAllianceInfoBase::fields);
};

/// An alliance member or applicant.
struct MPAllianceProfileMemberStruct {
    NullableText uid, alias;
    int32_t defaultPetId = 0;
    int64_t lastLoginTimeStamp = 0;
    int32_t role = 0, donte = 0, exp = 0, teamScore = 0, title = 0;

    static constexpr auto fields =
        Fields(Field("uid", &MPAllianceProfileMemberStruct::uid),
               Field("alias", &MPAllianceProfileMemberStruct::alias),
               Field("defaultPetId", &MPAllianceProfileMemberStruct::defaultPetId),
               Field("lastLoginTimeStamp", &MPAllianceProfileMemberStruct::lastLoginTimeStamp),
               Field("role", &MPAllianceProfileMemberStruct::role),
               Field("donate", &MPAllianceProfileMemberStruct::donte),
               Field("kxp", &MPAllianceProfileMemberStruct::exp),
               Field("teamScore", &MPAllianceProfileMemberStruct::teamScore),
               Field("title", &MPAllianceProfileMemberStruct::title));
};

struct MPAllianceBoardCommentStruct {
    NullableText content, speaker;
    int32_t timestamp = 0;

    static constexpr auto fields =
        Fields(Field("content", &MPAllianceBoardCommentStruct::content),
               Field("speaker", &MPAllianceBoardCommentStruct::speaker),
               Field("timestamp", &MPAllianceBoardCommentStruct::timestamp));
};

struct MPAllianceInfo : MPAllianceInfoBase {
    NullableList<MPAllianceProfileMemberStruct> members, requests;
    NullableList<MPAllianceBoardCommentStruct> comments;
    NullableList<MPAllianceSkillStruct> skillids;
    NullableList<std::optional<MPRuvoStruct>> eggs;

    static constexpr auto fields = Fields(
        Field("members", &MPAllianceInfo::members), Field("requests", &MPAllianceInfo::requests),
        Field("comments", &MPAllianceInfo::comments), Field("skills", &MPAllianceInfo::skillids),
        Field("eggs", &MPAllianceInfo::eggs), MPAllianceInfoBase::fields);
};

using AllianceInfoUnion = Union<MPSimpleAllianceInfoStruct, MPAllianceInfo>;
template <>
inline constexpr std::string_view wireName<AllianceInfoUnion> = "MPAllianceInfoBase";

struct MPAllianceListStruct {
    NullableList<AllianceInfoUnion> allianceInfos;

    static constexpr auto fields = Fields(Field("datas", &MPAllianceListStruct::allianceInfos));
};

struct MPAllianceJoinStruct {
    int32_t role = 0;
    AllianceInfoUnion allianceInfo;

    static constexpr auto fields = Fields(Field("role", &MPAllianceJoinStruct::role),
                                          Field("alliance", &MPAllianceJoinStruct::allianceInfo));
};

struct MPAllianceCreateStruct {
    AllianceInfoUnion allianceInfo;
    int32_t money = 0;

    static constexpr auto fields = Fields(Field("alliance", &MPAllianceCreateStruct::allianceInfo),
                                          Field("money", &MPAllianceCreateStruct::money));
};

struct MPAllianceUpdatePushStruct {
    AllianceInfoUnion allianceInfo;

    static constexpr auto fields =
        Fields(Field("alliance", &MPAllianceUpdatePushStruct::allianceInfo));
};

struct MPAllianceCommentStruct {
    MPAllianceBoardCommentStruct comment;

    static constexpr auto fields = Fields(Field("comment", &MPAllianceCommentStruct::comment));
};

struct MPAllianceRankStruct {
    int32_t rank = 0;
    AllianceInfoUnion info;

    static constexpr auto fields = Fields(Field("rank", &MPAllianceRankStruct::rank),
                                          Field("info", &MPAllianceRankStruct::info));
};

struct MPAllianceRankingStruct {
    NullableList<MPAllianceRankStruct> ranklist;
    bool isMyRank = false;

    static constexpr auto fields = Fields(Field("datas", &MPAllianceRankingStruct::ranklist),
                                          Field("myrank", &MPAllianceRankingStruct::isMyRank));
};

struct MPAllianceInfoUpdateStruct {
    /// The changes to an alliance. Unchanged values are nil.
    struct Info {
        NilSlot alias;
        NullableText intro;
        NilSlot comments;
        NullableList<int32_t> badge;
        std::optional<int32_t> inviteMode, exp, trophies;
        NullableText leadername;

        static constexpr auto fields = PositionalFields(
            Field("alias", &Info::alias), Field("intro", &Info::intro),
            Field("comments", &Info::comments), Field("badge", &Info::badge),
            Field("inviteMode", &Info::inviteMode), Field("axp", &Info::exp),
            Field("trophies", &Info::trophies), Field("leadername", &Info::leadername));
    };

    Info allianceInfoUpdate;

    static constexpr auto fields =
        Fields(Field("values", &MPAllianceInfoUpdateStruct::allianceInfoUpdate));
};

struct MPAllianceHatchUpdateStruct {
    NullableList<std::optional<MPRuvoStruct>> eggs;

    static constexpr auto fields = Fields(Field("egg", &MPAllianceHatchUpdateStruct::eggs));
};

struct MPAllianceHatchPopStruct {
    NullableList<NullableText> eggsid;

    static constexpr auto fields = Fields(Field("eggsid", &MPAllianceHatchPopStruct::eggsid));
};

struct MPAllianceDonateStruct {
    MPAllianceSkillStruct skill;
    MPAllianceProfileMemberStruct donator;

    static constexpr auto fields = Fields(Field("skill", &MPAllianceDonateStruct::skill),
                                          Field("donator", &MPAllianceDonateStruct::donator));
};

struct MPAllianceUpdateMemberRoleStruct {
    NullableList<MPAllianceProfileMemberStruct> allianceProfiles;

    static constexpr auto fields =
        Fields(Field("allianceProfiles", &MPAllianceUpdateMemberRoleStruct::allianceProfiles));
};

using AllianceRecords =
    WireTypes<MPSimpleAllianceInfoStruct, MPAllianceProfileMemberStruct,
              MPAllianceBoardCommentStruct, MPAllianceInfo, AllianceInfoUnion, MPAllianceListStruct,
              MPAllianceJoinStruct, MPAllianceCreateStruct, MPAllianceUpdatePushStruct,
              MPAllianceCommentStruct, MPAllianceRankStruct, MPAllianceRankingStruct,
              MPAllianceInfoUpdateStruct::Info, MPAllianceInfoUpdateStruct,
              MPAllianceHatchUpdateStruct, MPAllianceHatchPopStruct, MPAllianceDonateStruct,
              MPAllianceUpdateMemberRoleStruct>;

}  // namespace ruvo
