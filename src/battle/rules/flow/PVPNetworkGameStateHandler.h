#pragma once

#include "base/Event.h"
#include "battle/rules/flow/GameStateHandler.h"

namespace ruvo {

/// Keeps both clients of a real-time battle in sync. Sends each step to the server, while the
/// states wait for the rival's steps. If the rival leaves, the battle continues against the AI.
class PVPNetworkGameStateHandler : public GameStateHandler {
public:
    /// Timeouts for messages from the server, in seconds. After `waitingPopupDelay`, a loading
    /// popup appears. After `waitingQuestionDelay`, the player is asked whether to keep waiting.
    static constexpr float waitingPopupDelay = 2, waitingQuestionDelay = 30;

    explicit PVPNetworkGameStateHandler(MainGameMgr& mainGameMgr);

    void OnMainGameStateChanged(NetState state, const BattleRequest& data) override;
    void OnFrame(float seconds) override;
    bool IsEnemyDisconnected() const override { return isDisconnected; }

private:
    void OnPlayerDisconnected();

    Subscription subscription;
    bool isDisconnected;
    /// The time spent waiting for the server, in seconds.
    float waitingTime = 0;
};

}  // namespace ruvo
