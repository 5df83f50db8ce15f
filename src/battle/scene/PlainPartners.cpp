#include "battle/scene/PlainPartners.h"

#include "app/SceneManager.h"
#include "definitions/LanguageMgr.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

void PlainInterface::ShowResult(const BattleResultData& result) {
    HUD* const hud = HUDController::createHUD(
        LanguageMgr::getText(result.isWin ? "battle/plain/victory" : "battle/plain/defeat"),
        LanguageMgr::getText("battle/plain/home"), HUD::HUDType::kConfirm);
    if (!hud) return;
    hud->Listen(hud->OnAlertButtonDidClickEvent,
                [](HUD&, int32_t) { SceneManager::Instance().replaceScene("Home"); });
    hud->push(true);
}

}  // namespace ruvo
