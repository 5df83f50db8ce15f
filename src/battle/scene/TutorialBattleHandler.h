#pragma once

#include "battle/rules/input/BallPoolMgr.h"
#include "tutorial/model/TutorialMgr.h"

namespace ruvo {

class BattleTimer;

/// Implements the special rules of the tutorial battle: predetermined balls, a fixed tapping order
/// and pauses for explanations.
class TutorialBattleHandler final : public TutorialBaseHandler {
public:
    static std::vector<int32_t> GetInitBallPool();
    /// Returns true if the player may tap the ball. Advances the tutorial if this is the required
    /// ball.
    bool IsClickCorrectBall(const BattleBallData& ball);
    void HandleInput_CountDownStart(BattleTimer& timer);

    void OnTutorialStepChanged(int32_t step) override;

private:
    int32_t nextBallUid = 1;
};

}  // namespace ruvo
