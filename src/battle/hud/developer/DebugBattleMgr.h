#pragma once

#include <array>

#include "battle/rules/flow/MainGameMgr.h"
#include "host/objects/Part.h"
#include "host/ui/Selectable.h"
#include "host/ui/Text.h"

namespace ruvo {

/// The developer panel for battles, with debug switches and a button for each of the team's skills.
class DebugBattleMgr : public host::Component {
public:
    void OnCreated() override;
    void OnFrame() override;

    /// Connects the panel to a running battle.
    void Init(MainGameMgr& battle);
    /// Shows or hides the panel. While it is hidden, only the camera and environment switches stay
    /// in effect.
    void Active(bool value);
    /// Clears the list of pressed skills.
    void Clear();

    bool IsAIStopped() const { return isOn && debugStopAI; }
    bool IsDamageOverridden() const { return isOn && debugOverrideDamage; }
    bool AreAttacksForcedToMiss() const { return isOn && debugAllMiss; }
    /// Returns the command IDs of the pressed skills.
    const std::vector<int32_t>& CurrentInput() const { return currentInput; }

private:
    static constexpr int32_t skillsPerCharacter = 4;

    void InitSkillCommend();
    void ShowPoolDebug();
    void OnClick(std::size_t idx);

    bool isOn = false;
    /// Only `debugStopAI` has an effect. The game never reads the other two.
    bool debugStopAI = true, debugOverrideDamage = true, debugAllMiss = false;
    /// A camera that shows the battle from above.
    host::Ref<host::Node> cam;
    MainGameMgr::GameState lastState{};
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
