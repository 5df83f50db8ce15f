#pragma once

#include <array>

#include "battle/rules/flow/MainGameMgr.h"
#include "host/objects/Part.h"
#include "host/ui/Selectable.h"
#include "host/ui/Text.h"

namespace ruvo {

/// The developers' panel over a battle: switches, and what the player's team can fire.
class DebugBattleMgr : public host::Component {
public:
    void OnCreated() override;
    void OnFrame() override;

    /// Follows a battle that has begun.
    void Init(MainGameMgr& battle);
    /// Shows the panel or hides it. Hidden, its switches don't reach the rules, but camera and
    /// stage stay as they were switched.
    void Active(bool value);
    /// Forgets the pressed skills.
    void Clear();

    bool DebugStopAI() const { return isOn && debugStopAI; }
    bool DebugOverrideDamage() const { return isOn && debugOverrideDamage; }
    bool DebugAllMiss() const { return isOn && debugAllMiss; }
    /// The commands of the skills that were pressed.
    const std::vector<int32_t>& CurrentInput() const { return currentInput; }

private:
    static constexpr int32_t skillsOfEach = 4;

    void InitSkillCommend();
    void ShowPoolDebug();
    void OnClick(std::size_t idx);

    bool isOn = false;
    /// Only the first has an effect: nobody asks for the others.
    bool debugStopAI = true, debugOverrideDamage = true, debugAllMiss = false;
    /// Looks at the battle from above.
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
