#pragma once

#include "base/Event.h"
#include "battle/rules/flow/GameStateHandler.h"

namespace ruvo {

/// Keeps both players of a real-time battle in step: every step goes to the server, and the states
/// wait for the rival's. Once the rival has left, the battle goes on against the computer.
class PVPNetworkGameStateHandler : public GameStateHandler {
public:
    /// How long the others may be silent until the player sees it, and until the player is asked
    /// whether to wait on, in seconds.
    static constexpr float calm = 2, patience = 30;

    explicit PVPNetworkGameStateHandler(MainGameMgr& mainGameMgr);

    void OnMainGameStateChanged(NetState state, const BattleRequest& data) override;
    void OnFrame(float seconds) override;
    bool IsEnemyDisconnected() const override { return isDisconnected; }

private:
    void OnPlayerDisconnected();

    Subscription subscription;
    bool isDisconnected;
    /// How long the player has waited.
    float silence = 0;
};

}  // namespace ruvo
