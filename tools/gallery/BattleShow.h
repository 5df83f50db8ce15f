#pragma once

#include "battle/presentation/Battlefield.h"
#include "tools/play/battle/HeadlessPartners.h"

namespace ruvo {

/// Creates a battle between two random teams from the game's data. The same seed always creates the
/// same battle.
BattleSetup MakeRandomBattle(int32_t seed, int32_t level = 30, int32_t backgroundId = 1);

/// Shows a battle in auto-play mode, with health bars and banners on a canvas. There are no balls
/// to tap, and input phases end immediately.
class BattleShow : public host::Component {
public:
    void OnCreated() override;
    /// Starts a battle. `page` becomes the parent of the health bars and the banner.
    void StartBattle(const BattleSetup& setup, host::Node& page);
    void OnFrame() override { tickQueue.RunDue(); }

    /// Returns whether the battle has ended and its result has been shown.
    bool IsOver() const { return isOver; }
    MainGameMgr& GetGame() const { return *game; }
    Battlefield& GetBattlefield() const { return *battlefield; }

private:
    struct UI;
    struct Services;

    TickQueue tickQueue{false};
    host::Ref<MainGameMgr> game;
    host::Ref<Battlefield> battlefield;
    std::unique_ptr<HeadlessUI> battleUi;
    std::unique_ptr<HeadlessServices> services;
    bool isOver = false;
};

}  // namespace ruvo
