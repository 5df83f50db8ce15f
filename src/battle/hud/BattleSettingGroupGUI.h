#pragma once

#include "ui/screens/UIButton.h"

namespace ruvo {

/// The panel with the round counter, enemy count and pause button.
class BattleSettingGroupGUI final : public host::Component {
public:
    void OnCreated() override;
    /// Pauses the battle when the app is minimised, except in duels.
    void OnPaused(bool isPaused) override;

    /// Enables or disables the pause button.
    void SetActiveBtn(bool active) { btnSetting->SetInteractable(active); }
    void ChangeCurrentRound(int32_t round);
    void ChangeMaxRound(int32_t round);
    void ChangeMonsterCount(int32_t count);

private:
    static void OpenPausePopup();

    host::Part<host::Text> txtCurrentRound{this, "Round/currentRound"};
    host::Part<host::Text> txtMaxRound{this, "Round/MaxRound"};
    host::Part<host::Text> txtMonsterCount{this, "MonsterCount/Text"};
    host::Part<UIButton> btnSetting{this, "btnSetting"};
};

}  // namespace ruvo
