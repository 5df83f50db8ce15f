#pragma once

#include "app/WufScene.h"
#include "battle/rules/BattleSetup.h"
#include "battle/scene/BattleLinks.h"

namespace ruvo {

/// The battle. Its template has two objects that show it, one with a `BattleStage` and one with a
/// `BattleInterface`.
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

    std::unique_ptr<BattleLinks> links;

public:
    static constexpr auto fields = Fields(WufScene::fields);
};

}  // namespace ruvo
