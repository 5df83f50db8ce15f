#include "connection/model/answers/AllianceAnswers.h"

#include <algorithm>

#include "base/OneLine.h"
#include "connection/model/answers/NetBSONParser.h"

namespace ruvo {

using namespace NetBSONParser;

S2CAllianceListResponse S2CAllianceListResponse::Parse(const MPAllianceListStruct& record) {
    S2CAllianceListResponse response;
    for (const AllianceInfoUnion& info : OrEmpty(record.allianceInfos)) {
        response.allianceInfos.push_back(ParseSimpleAllianceInfo(info));
    }
    return response;
}

S2CAllianceJoinResponse S2CAllianceJoinResponse::Parse(const MPAllianceJoinStruct& record) {
    S2CAllianceJoinResponse response{AllianceRole{record.role}, nullptr};
    if (!record.allianceInfo) return response;
    if (response.role == AllianceRole::kAInReivew) {
        response.allianceInfo = ParseSimpleAllianceInfo(record.allianceInfo);
    } else if (response.role == AllianceRole::kAMember) {
        response.allianceInfo = ParseAllianceInfo(record.allianceInfo);
    }
    return response;
}

S2CAllianceCreateResponse S2CAllianceCreateResponse::Parse(const MPAllianceCreateStruct& record) {
    return {ParseAllianceInfo(record.allianceInfo), record.money};
}

S2CAllianceUpdatePush S2CAllianceUpdatePush::Parse(const MPAllianceUpdatePushStruct& record) {
    return {ParseAllianceInfo(record.allianceInfo)};
}

S2CAllianceCommentResponse S2CAllianceCommentResponse::Parse(
    const MPAllianceCommentStruct& record) {
    return {ParseAllianceBoardComment(record.comment)};
}

S2CAllianceRankingResponse S2CAllianceRankingResponse::Parse(
    const MPAllianceRankingStruct& record) {
    const auto parse = [](const MPAllianceRankStruct& place) {
        auto info = ParseSimpleAllianceInfo(place.info);
        info->rank = place.rank;
        return info;
    };
    return {ParseAll(record.ranklist, parse), record.isMyRank};
}

S2CAllianceInfoUpdate S2CAllianceInfoUpdate::Parse(const MPAllianceInfoUpdateStruct& record) {
    const auto& update = record.allianceInfoUpdate;
    S2CAllianceInfoUpdate response;
    response.intro = update.intro;
    if (update.badge) response.icons = ParseBadge(*update.badge);
    if (update.inviteMode) response.inviteMode = AllianceInviteMode{*update.inviteMode};
    if (update.leadername) response.leadername = ToOneLine(*update.leadername);
    if (update.exp) response.exp = std::max(*update.exp, 0);
    response.trophies = update.trophies;
    return response;
}

S2CAllianceHatchUpdate S2CAllianceHatchUpdate::Parse(const MPAllianceHatchUpdateStruct& record) {
    return {ParseAll(record.eggs, ParseRuvo)};
}

S2CAllianceHatchPop S2CAllianceHatchPop::Parse(const MPAllianceHatchPopStruct& record) {
    return {ToStrings(record.eggsid)};
}

S2CAllianceSkillDonateResponse S2CAllianceSkillDonateResponse::Parse(
    const MPAllianceDonateStruct& record) {
    return {ParseAllianceSkill(record.skill), ParseAllianceProfile(record.donator)};
}

S2CAllianceUpdateMemberRole S2CAllianceUpdateMemberRole::Parse(
    const MPAllianceUpdateMemberRoleStruct& record) {
    return {ParseAll(record.allianceProfiles, ParseAllianceProfile)};
}

}  // namespace ruvo
