#include "battle/hud/BattleSettingGroupGUI.h"

#include <algorithm>
#include <limits>

#include "battle/hud/BattleSettingPopup.h"
#include "definitions/def/Screens.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

void BattleSettingGroupGUI::OnCreated() {
    Listen(btnSetting->Clicked, OpenPausePopup);
}

void BattleSettingGroupGUI::OnPaused(bool isPaused) {
    const auto* const battle = MainGameMgr::TryGetInstance();
    if (!isPaused || !battle || !battle->IsRunning() || battle->IsPause()) return;
    if (!battle->GetBattle().IsRealTime()) OpenPausePopup();
}

void BattleSettingGroupGUI::OpenPausePopup() {
    auto* const battle = MainGameMgr::TryGetInstance();
    // The popup may already be open, because it doesn't pause duels.
    if (!battle || HUDController::Instance().findHUD<BattleSettingPopup>()) return;
    auto* const popup = OpenPopup<BattleSettingPopup>();
    if (!popup) return;
    popup->Init(*battle);
    battle->PauseGame(true);
}

void BattleSettingGroupGUI::ChangeCurrentRound(int32_t round) {
    txtCurrentRound->SetText(std::to_string(round));
}

void BattleSettingGroupGUI::ChangeMaxRound(int32_t round) {
    constexpr int32_t maxDisplayedRound = 99;
    txtMaxRound->SetText(std::to_string(std::clamp(round, 0, maxDisplayedRound)));
    // Only duels have a maximum. The round limits of dungeons are part of their win conditions.
    txtMaxRound->GetNode().SetActive(round != std::numeric_limits<int32_t>::max());
}

void BattleSettingGroupGUI::ChangeMonsterCount(int32_t count) {
    txtMonsterCount->SetText(Format("x{0}", count));
}

}  // namespace ruvo
