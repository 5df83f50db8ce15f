#include <set>

#include "alliance/model/AllianceManager.h"
#include "base/Text.h"
#include "connection/answers/Effects.h"
#include "connection/answers/Handlers.h"
#include "connection/model/answers/BattleAnswers.h"
#include "connection/model/answers/CreatureAnswers.h"
#include "core/NotificationDef.h"
#include "creatures/model/RuvoManager.h"
#include "player/model/ProfileManager.h"
#include "ui/popups/SharedPopups.h"
#include "wire/records/CreatureRecords.h"

namespace ruvo {

void onSocketRuvoLevelUpResponse(const S2CRuvoLevelResponse& answer) {
    Me().Ruvos().LevelUp(answer.ruvoid, answer.exp);
    Me().SetMoney(answer.money);
}

void onSocketRuvoCoupleSuccess(const S2CRuvoCoupleResponse& answer) {
    Player& me = Me();
    for (const std::string& uid : answer.removeCouple) {
        if (!uid.empty()) me.OnceRuvos().Remove(uid);
    }
    me.Ruvos().updateRuvos({answer.egg});
    me.SetMoney(answer.money);
    me.SetGems(answer.gem);
    me.UpdateItems(answer.items);
    Post(NotificationDef::kEventOnCoupleSuccess, answer.egg->UID());
}

void onSocketUpdateRuvoStatus(const S2CRuvoStatusUpdateResponse& answer) {
    using enum RuvoStatus;
    Player& me = Me();
    std::set<std::string> told;
    for (const auto& ruvo : answer.ruvos) {
        const auto owned = me.Ruvos().getRuvo(ruvo->UID());
        if (!owned || !told.insert(ruvo->UID()).second) continue;
        const RuvoStatus before = owned->Status(), now = ruvo->Status();
        if (before == kLocateEgg && now == kLocateGuild) {
            me.Alliance().HatchUpdate({ruvo});
        } else if (before == kLocateGuild && now == kLocateUnknown) {
            me.Alliance().HatchPop({ruvo->UID()});
        } else if (before != kKidnapped && now == kKidnapped) {
            Def::PushPrisonCutScene(owned->PID(), true);
        }
    }
    me.Ruvos().updateRuvos(answer.ruvos);
}

void onSocketSellRuvoRepsonse(const S2CRuvoSellResponse& answer) {
    Player& me = Me();
    for (const std::string& uid : answer.ruvoids) me.Ruvos().removeRuvo(uid);
    const int64_t gain = int64_t{answer.money} - me.Money();
    me.SetMoney(answer.money);
    Tell("commom/quit/title", Format(LanguageMgr::getText("common/sellruvo/success"),
                                     LanguageMgr::GetNumberString(gain)));
    Post(NotificationDef::kEventOnRuvoSold);
}

void onSocketHatchBoostRepsonse(const S2CHatchBoostResponse& answer) {
    Me().Ruvos().updateRuvos({answer.egg});
    Me().SetGems(answer.gem);
}

void onSocketReceivedReduceKidnapTime(const S2CReduceKidnapResponse& answer) {
    Me().Ruvos().updateRuvos(answer.ruvos);
    Me().UpdateItems(answer.items);
    Post(NotificationDef::kEventReceivedReduceKidnapTime, answer.ruvos);
}

void onSocketCoupleRegenerateAttributeResponse(const MPRerollStruct& answer) {
    Me().SetMoney(answer.money);
    Me().SetGems(answer.gems);
    Post(NotificationDef::kEventOnCoupleReGenerateAttribute);
}

void onSocketCouplePopupTutorialResponse(const S2CPetAdvCoupleTutorialResponse& answer) {
    Me().Ruvos().updateRuvos(answer.ruvoList);
    for (const int32_t id : answer.popupCompleteTutorialId) Me().AddFinishPopupTutorial(id);
    if (answer.ruvoList.empty()) return;
    Post(NotificationDef::kEventOnCoupleSuccess, answer.ruvoList.back()->UID());
}

}  // namespace ruvo
