#pragma once

#include "base/Event.h"
#include "battle/rules/flow/GameStateHandler.h"

namespace ruvo {

/// Synchronises the two clients in a real-time battle. If the opponent leaves, the battle continues
/// against the AI.
class PVPNetworkGameStateHandler : public GameStateHandler {
public:
    /// How long to wait for an expected server message before showing the waiting popup and the
    /// confirmation popup, in seconds.
    static constexpr float waitingPopupDelay = 2, waitingConfirmationDelay = 30;

    explicit PVPNetworkGameStateHandler(MainGameMgr& mainGameMgr);

    void OnMainGameStateChanged(NetState state, const BattleRequest& data) override;
    void OnFrame(float seconds) override;
    bool IsEnemyDisconnected() const override { return isDisconnected; }

private:
    void OnOpponentDisconnected();

    Subscription subscription;
    bool isDisconnected;
    /// The time spent waiting for the server, in seconds.
    float waitingTime = 0;
};

}  // namespace ruvo
