#pragma once

#include "battle/rules/input/BallPoolMgr.h"
#include "tutorial/model/TutorialMgr.h"

namespace ruvo {

class BattleTimer;

/// The rules of a player's first battle: which balls there are and which may be tapped, and no
/// hurry while something is explained.
class TutorialBattleHandler final : public TutorialBaseHandler {
public:
    static std::vector<int32_t> GetInitBallPool();
    /// Counts a right tap. Others have no effect.
    bool IsClickCorrectBall(const BattleBallData& ball);
    void HandleInput_CountDownStart(BattleTimer& timer);

    void OnTutorialStepChanged(int32_t step) override;

private:
    /// The next ball that is to be tapped.
    int32_t uid = 1;
};

}  // namespace ruvo
