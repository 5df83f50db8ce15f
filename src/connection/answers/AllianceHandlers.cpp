#include "alliance/model/AllianceManager.h"
#include "alliance/model/GlobalAllianceManager.h"
#include "connection/answers/Effects.h"
#include "connection/answers/Handlers.h"
#include "connection/model/answers/AllianceAnswers.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void onSocketAllianceListReponse(const S2CAllianceListResponse& message) {
    if (message.allianceInfos.empty()) {
        ShowMessage("alliance/enrolledPopup/title",
                    LanguageMgr::getText("common/alliance/notfound"));
    } else {
        Service<GlobalAllianceManager>().AddSearchResults(message.allianceInfos);
    }
}

void onSocketAllianceJoin(const S2CAllianceJoinResponse& message) {
    // Some servers omit the alliance and only send the role.
    if (message.allianceInfo) Me().Alliance().SetAlliance(message.allianceInfo);
    Me().Alliance().UpdateSelfRole(message.role);
}

void onSocketAllianceCreate(const S2CAllianceCreateResponse& message) {
    Me().SetMoney(message.money);
    Me().Alliance().SetAlliance(message.allianceInfo);
}

void onSocketAllianceUpdatePush(const S2CAllianceUpdatePush& message) {
    Me().Alliance().SetAlliance(message.allianceInfo);
}

void onSocketAllianceComment(const S2CAllianceCommentResponse& message) {
    Me().Alliance().UpdateComment(message.response);
}

void onSocketAllianceRankingResponse(const S2CAllianceRankingResponse& message) {
    Me().Alliance().UpdateRank(message.allianceInfos);
    Service<GlobalAllianceManager>().AddRange(message.isMyRank, message.allianceInfos);
}

void onSocketAllianceUpdateInfo(const S2CAllianceInfoUpdate& message) {
    Me().Alliance().UpdateAllianceInfo(message);
}

void onSocketAllianceHatchUpdate(const S2CAllianceHatchUpdate& message) {
    Me().Alliance().HatchUpdate(message.eggs);
}

void onSocketAllianceSkillDonateResponse(const S2CAllianceSkillDonateResponse& message) {
    Me().Alliance().UpdateSkill(message.skilldata);
    Me().Alliance().UpdateMemberTotalDonate(*message.donator);
    if (message.donator->UniqueIdentitifer() == Me().UniqueIdentitifer()) {
        ShowMessage("alliance/home/title", LanguageMgr::getText("alliance/donate/success"));
    }
}

void onSocketAllianceUpdateMemeberRole(const S2CAllianceUpdateMemberRole& message) {
    Me().Alliance().UpdateMembers(message.response);
}

void onSocketAllianceHatchPop(const S2CAllianceHatchPop& message) {
    Me().Alliance().HatchPop(message.eggsId);
}

}  // namespace ruvo
