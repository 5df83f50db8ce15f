#pragma once

#include "battle/hud/BattleUIDisplayMgr.h"
#include "battle/rules/BattleSetup.h"
#include "battle/scene/GameBattleServices.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// The battle scene, which contains the battlefield and the battle UI.
class MainGameScene : public WufScene {
public:
    /// Starts the battle described by `data`. Does nothing if `data` contains no `BattleSceneData`.
    void onSceneLoaded(const Dictionary& data) override;
    void OnStarted() override;
    void OnDestroyed() override;

private:
    /// Sets up and starts a battle. Throws `MalformedDataError` if either team is invalid.
    void initBattle(const BattleSceneData& sceneData);
    static void ShowInvalidBattleError();
    /// Subscribes to disconnect events to report connection losses during duels.
    void SubscribeToDisconnects();
    /// Shows or hides the debug panel.
    void TriggerDebugMode(bool value);
    /// Waits for the player to dismiss the error message for a failed request, then returns to the
    /// home scene.
    static host::Coroutine ReturnHomeAfterFailure();

    std::unique_ptr<GameBattleServices> services;
    host::Ref<host::Node> debugPanel;
    host::Part<Battlefield> battlefield{this, "Stage"};
    host::Part<BattleUIDisplayMgr> battleUi{this, "BattleHUD"};
};

}  // namespace ruvo
