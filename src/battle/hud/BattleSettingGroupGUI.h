#pragma once

#include "ui/screens/UIButton.h"

namespace ruvo {

/// The round, the number of enemies, and the button that pauses the battle.
class BattleSettingGroupGUI final : public host::Component {
public:
    void OnCreated() override;
    /// Who minimises the game finds the battle paused.
    void OnPaused(bool isPaused) override;

    /// Whether the battle can be paused.
    void SetActiveBtn(bool active) { btnSetting->SetInteractable(active); }
    void ChangeCurrentRound(int32_t round);
    void ChangeMaxRound(int32_t round);
    void ChangeMonsterCount(int32_t count);

private:
    static void OpenSettings();

    host::Part<host::Text> txtCurrentRound{this, "Round/currentRound"};
    host::Part<host::Text> txtMaxRound{this, "Round/MaxRound"};
    host::Part<host::Text> txtMonsterCount{this, "MonsterCount/Text"};
    host::Part<UIButton> btnSetting{this, "btnSetting"};
};

}  // namespace ruvo
