#pragma once

#include "battle/hud/BattleUIDisplayMgr.h"
#include "battle/rules/BattleSetup.h"
#include "battle/scene/GameBattleServices.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// The battle scene, with the battlefield and the user interface.
class MainGameScene : public WufScene {
public:
    /// Starts the battle described by the `BattleSceneData` in `data`, if any.
    void onSceneLoaded(const Dictionary& data) override;
    void OnStarted() override;
    void OnDestroyed() override;

private:
    /// Throws MalformedData if either team is invalid.
    void initBattle(const BattleSceneData& scene);
    static void ShowInvalidModeError();
    /// If a disconnect ends a duel, shows the reason in the next scene.
    void ShowDisconnectReason();
    /// Shows or hides the debug panel.
    void TriggerDebugMode(bool value);
    /// Leaves a battle that won't receive a result, and returns to the home scene.
    static host::Routine LeaveWithoutResult();

    std::unique_ptr<GameBattleServices> services;
    host::Ref<host::Node> debugPanel;
    host::Part<Battlefield> stage{this, "Stage"};
    host::Part<BattleUIDisplayMgr> displayUI{this, "BattleHUD"};
};

}  // namespace ruvo
