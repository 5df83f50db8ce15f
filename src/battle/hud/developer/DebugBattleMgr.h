#pragma once

#include <array>

#include "battle/rules/flow/MainGameMgr.h"
#include "host/objects/Part.h"
#include "host/ui/Selectable.h"
#include "host/ui/Text.h"

namespace ruvo {

/// The battle debug panel.
class DebugBattleMgr : public host::Component {
public:
    void OnCreated() override;
    void OnFrame() override;

    /// Connects the panel to a running battle.
    void Init(MainGameMgr& battle);
    /// Shows or hides the panel. Hiding it turns off all debug options except the camera and
    /// environment toggles.
    void Active(bool value);
    /// Clears the skill selection.
    void Clear();

    bool IsAIStopped() const { return isOn && debugStopAI; }
    bool IsDamageOverridden() const { return isOn && debugOverrideDamage; }
    bool AreAttacksForcedToMiss() const { return isOn && debugAllMiss; }
    /// Returns the command IDs of the selected skills.
    const std::vector<int32_t>& SelectedCommandIds() const { return currentInput; }

private:
    static constexpr int32_t skillsPerCharacter = 4;

    void InitSkillCommend();
    void ShowPoolDebug();
    void OnClick(std::size_t index);

    bool isOn = false;
    /// The toggle states. Only `debugStopAI` affects the game.
    bool debugStopAI = true, debugOverrideDamage = true, debugAllMiss = false;
    /// The debug camera: a top-down view of the battle.
    host::Ref<host::Node> debugCamera;
    MainGameMgr::GameState previousState{};
    host::Ref<MainGameMgr> gameMgr;
    std::array<const RuvoSkillData*, 12> skills{};
    std::vector<int32_t> currentInput;

    host::Part<host::Node> btnGroup{this, "Buttons"};
    host::Part<host::Text> txtInput{this, "Input"};
    host::Part<host::Text> textPool{this, "Pool"};
    host::Part<host::Toggle> tgCamera{this, "Switches/Camera"};
    host::Part<host::Toggle> tgEnvActive{this, "Switches/Environment"};
    host::Part<host::Toggle> tgStopAI{this, "Switches/StopAI"};
    host::Part<host::Toggle> tgOverrideDamage{this, "Switches/OverrideDamage"};
    host::Part<host::Toggle> tgAllMiss{this, "Switches/AllMiss"};
};

}  // namespace ruvo
