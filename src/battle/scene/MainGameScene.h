#pragma once

#include "battle/hud/BattleUIDisplayMgr.h"
#include "battle/rules/BattleSetup.h"
#include "battle/scene/BattleLinks.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// The battle, with its field and its interface.
class MainGameScene : public WufScene {
public:
    /// Takes a `BattleSceneData`. Without one there is no battle.
    void onSceneLoaded(const Dictionary& data) override;
    void OnStarted() override;
    void OnDestroyed() override;

private:
    /// Fails with MalformedData when the player's team or the enemies cannot fight.
    void initBattle(const BattleSceneData& scene);
    static void ShowInvalidMode();
    /// The player hears of a lost line, also when already back at home.
    void TellWhyItEnds();
    /// Shows the developers' panel or hides it.
    void TriggerDebugMode(bool value);
    /// There will be no result.
    static host::Routine GoHome();

    std::unique_ptr<BattleLinks> links;
    host::Ref<host::Node> debugPanel;
    host::Part<Battlefield> stage{this, "Stage"};
    host::Part<BattleUIDisplayMgr> displayUI{this, "BattleHUD"};
};

}  // namespace ruvo
