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

void onSocketRuvoLevelUpResponse(const S2CRuvoLevelResponse& message) {
    Me().Ruvos().LevelUp(message.ruvoid, message.exp);
    Me().SetMoney(message.money);
}

void onSocketRuvoCoupleSuccess(const S2CRuvoCoupleResponse& message) {
    Player& me = Me();
    for (const std::string& uid : message.removeCouple) {
        if (!uid.empty()) me.OnceRuvos().Remove(uid);
    }
    me.Ruvos().updateRuvos({message.egg});
    me.SetMoney(message.money);
    me.SetGems(message.gems);
    me.UpdateItems(message.items);
    PostEvent(NotificationDef::kEventOnCoupleSuccess, message.egg->UID());
}

void onSocketUpdateRuvoStatus(const S2CRuvoStatusUpdateResponse& message) {
    using enum RuvoStatus;
    Player& me = Me();
    std::set<std::string> handled;
    for (const auto& ruvo : message.ruvos) {
        const auto owned = me.Ruvos().getRuvo(ruvo->UID());
        if (!owned || !handled.insert(ruvo->UID()).second) continue;
        const RuvoStatus before = owned->Status(), now = ruvo->Status();
        if (before == kLocateEgg && now == kLocateGuild) {
            me.Alliance().HatchUpdate({ruvo});
        } else if (before == kLocateGuild && now == kLocateUnknown) {
            me.Alliance().HatchPop({ruvo->UID()});
        } else if (before != kKidnapped && now == kKidnapped) {
            Def::PushPrisonCutScene(owned->SpeciesId(), true);
        }
    }
    me.Ruvos().updateRuvos(message.ruvos);
}

void onSocketSellRuvoRepsonse(const S2CRuvoSellResponse& message) {
    Player& me = Me();
    for (const std::string& uid : message.ruvoids) me.Ruvos().removeRuvo(uid);
    const int64_t gain = int64_t{message.money} - me.Money();
    me.SetMoney(message.money);
    ShowMessage("commom/quit/title", Format(LanguageMgr::getText("common/sellruvo/success"),
                                            LanguageMgr::GetNumberString(gain)));
    PostEvent(NotificationDef::kEventOnRuvosReleased);
}

void onSocketHatchBoostRepsonse(const S2CHatchBoostResponse& message) {
    Me().Ruvos().updateRuvos({message.egg});
    Me().SetGems(message.gems);
}

void onSocketReceivedReduceKidnapTime(const S2CReduceKidnapResponse& message) {
    Me().Ruvos().updateRuvos(message.ruvos);
    Me().UpdateItems(message.items);
    PostEvent(NotificationDef::kEventReceivedReduceKidnapTime, message.ruvos);
}

void onSocketCoupleRegenerateAttributeResponse(const MPRerollStruct& message) {
    Me().SetMoney(message.money);
    Me().SetGems(message.gems);
    PostEvent(NotificationDef::kEventOnCoupleReGenerateAttribute);
}

void onSocketCouplePopupTutorialResponse(const S2CPetAdvCoupleTutorialResponse& message) {
    Me().Ruvos().updateRuvos(message.ruvoList);
    for (const int32_t id : message.popupCompleteTutorialId) Me().AddFinishPopupTutorial(id);
    if (message.ruvoList.empty()) return;
    PostEvent(NotificationDef::kEventOnCoupleSuccess, message.ruvoList.back()->UID());
}

}  // namespace ruvo
