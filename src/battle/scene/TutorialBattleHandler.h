#pragma once

#include "battle/rules/input/BallPoolMgr.h"
#include "tutorial/model/TutorialMgr.h"

namespace ruvo {

class BattleTimer;

/// The special rules of the tutorial battle. They determine the balls on the board and the order in
/// which they must be tapped, and pause the countdown during explanations.
class TutorialBattleHandler final : public TutorialBaseHandler {
public:
    static std::vector<int32_t> GetInitBallPool();
    /// Returns true if the ball may be tapped. Tapping the required ball advances the tutorial.
    bool IsClickCorrectBall(const BattleBallData& ball);
    void HandleInput_CountDownStart(BattleTimer& timer);

    void OnTutorialStepChanged(int32_t step) override;

private:
    /// The UID of the ball that must be tapped next.
    int32_t uid = 1;
};

}  // namespace ruvo
