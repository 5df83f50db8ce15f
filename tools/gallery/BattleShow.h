#pragma once

#include "battle/presentation/Battlefield.h"
#include "tools/play/battle/HeadlessPartners.h"

namespace ruvo {

/// Two random teams of the game's own data. The same seed makes the same battle.
BattleSetup RandomBattle(int32_t seed, int32_t level = 30, int32_t backgroundId = 1);

/// A battle on auto in the world, with the bars and banners on a canvas. It has no board: what is
/// entered by hand is over at once.
class BattleShow : public host::Component {
public:
    void OnCreated() override;
    /// `page` gets the bars and the banner.
    void Begin(const BattleSetup& setup, host::Node& page);
    void OnFrame() override { ticks.Run(); }

    /// Whether its result has been shown.
    bool IsOver() const { return isOver; }
    MainGameMgr& Game() const { return *game; }
    Battlefield& Field() const { return *field; }

private:
    struct Hub;
    struct Outside;

    Ticks ticks{false};
    host::Ref<MainGameMgr> game;
    host::Ref<Battlefield> field;
    std::unique_ptr<HeadlessInterface> hub;
    std::unique_ptr<HeadlessOutside> outside;
    bool isOver = false;
};

}  // namespace ruvo
