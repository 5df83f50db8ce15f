#include "alliance/model/AllianceManager.h"
#include "alliance/model/GlobalAllianceManager.h"
#include "connection/answers/Effects.h"
#include "connection/answers/Handlers.h"
#include "connection/model/answers/AllianceAnswers.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void onSocketAllianceListReponse(const S2CAllianceListResponse& answer) {
    if (answer.allianceInfos.empty()) {
        Tell("alliance/enrolledPopup/title", LanguageMgr::getText("common/alliance/notfound"));
    } else {
        Service<GlobalAllianceManager>().AddFound(answer.allianceInfos);
    }
}

void onSocketAllianceJoin(const S2CAllianceJoinResponse& answer) {
    // Without it, the role tells enough.
    if (answer.allianceInfo) Me().Alliance().SetAlliance(answer.allianceInfo);
    Me().Alliance().UpdateSelfRole(answer.role);
}

void onSocketAllianceCreate(const S2CAllianceCreateResponse& answer) {
    Me().SetMoney(answer.money);
    Me().Alliance().SetAlliance(answer.allianceInfo);
}

void onSocketAllianceUpdatePush(const S2CAllianceUpdatePush& answer) {
    Me().Alliance().SetAlliance(answer.allianceInfo);
}

void onSocketAllianceComment(const S2CAllianceCommentResponse& answer) {
    Me().Alliance().UpdateComment(answer.response);
}

void onSocketAllianceRankingResponse(const S2CAllianceRankingResponse& answer) {
    Me().Alliance().UpdateRank(answer.allianceInfos);
    Service<GlobalAllianceManager>().AddRange(answer.isMyRank, answer.allianceInfos);
}

void onSocketAllianceUpdateInfo(const S2CAllianceInfoUpdate& answer) {
    Me().Alliance().UpdateAllianceInfo(answer);
}

void onSocketAllianceHatchUpdate(const S2CAllianceHatchUpdate& answer) {
    Me().Alliance().HatchUpdate(answer.egg);
}

void onSocketAllianceSkillDonateResponse(const S2CAllianceSkillDonateResponse& answer) {
    Me().Alliance().UpdateSkill(answer.skilldata);
    Me().Alliance().UpdateMemberTotalDonate(*answer.donator);
    if (answer.donator->UniqueIdentitifer() == Me().UniqueIdentitifer()) {
        Tell("alliance/home/title", LanguageMgr::getText("alliance/donate/success"));
    }
}

void onSocketAllianceUpdateMemeberRole(const S2CAllianceUpdateMemberRole& answer) {
    Me().Alliance().UpdateMembers(answer.response);
}

void onSocketAllianceHatchPop(const S2CAllianceHatchPop& answer) {
    Me().Alliance().HatchPop(answer.eggsId);
}

}  // namespace ruvo
