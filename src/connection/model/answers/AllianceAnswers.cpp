#include "connection/model/answers/AllianceAnswers.h"

#include <algorithm>

#include "base/OneLine.h"
#include "connection/model/answers/NetBSONParser.h"

namespace ruvo {

using namespace NetBSONParser;

S2CAllianceListResponse S2CAllianceListResponse::Parse(const MPAllianceListStruct& record) {
    S2CAllianceListResponse answer;
    for (const AllianceInfoUnion& info : OrEmpty(record.allianceInfos)) {
        answer.allianceInfos.push_back(ParseSimpleAllianceInfo(info));
    }
    return answer;
}

S2CAllianceJoinResponse S2CAllianceJoinResponse::Parse(const MPAllianceJoinStruct& record) {
    S2CAllianceJoinResponse answer{AllianceRole{record.role}, nullptr};
    if (!record.allianceInfo) return answer;
    if (answer.role == AllianceRole::kAInReivew) {
        answer.allianceInfo = ParseSimpleAllianceInfo(record.allianceInfo);
    } else if (answer.role == AllianceRole::kAMember) {
        answer.allianceInfo = ParseAllianceInfo(record.allianceInfo);
    }
    return answer;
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
    const auto& told = record.allianceInfoUpdate;
    S2CAllianceInfoUpdate answer;
    answer.intro = told.intro;
    if (told.badge) answer.icons = ParseBadge(*told.badge);
    if (told.inviteMode) answer.inviteMode = AllianceInviteMode{*told.inviteMode};
    if (told.leadername) answer.leadername = OnOneLine(*told.leadername);
    if (told.axp) answer.axp = std::max(*told.axp, 0);
    answer.trophies = told.trophies;
    return answer;
}

S2CAllianceHatchUpdate S2CAllianceHatchUpdate::Parse(const MPAllianceHatchUpdateStruct& record) {
    return {ParseAll(record.egg, ParseRuvo)};
}

S2CAllianceHatchPop S2CAllianceHatchPop::Parse(const MPAllianceHatchPopStruct& record) {
    return {Texts(record.eggsid)};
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
