#include "battle/scene/TutorialBattleHandler.h"

#include "base/Services.h"
#include "battle/rules/flow/MainGameMgr.h"

namespace ruvo {

namespace {

void ResumeCountDown() {
    auto& battle = MainGameMgr::Instance();
    if (battle.CurrentGameState() == MainGameMgr::GameState::Input) {
        battle.gameTimer.PauseCountDown(false);
    }
}

}  // namespace

std::vector<int32_t> TutorialBattleHandler::GetInitBallPool() {
    return {1, 1, 5, 5, 3, 6, 2, 2, 3, 4, 4, 6, 1, 2, 3, 4, 5, 6};
}

bool TutorialBattleHandler::IsClickCorrectBall(const BattleBallData& ball) {
    auto& tutorial = Service<TutorialMgr>();
    const int32_t step = tutorial.GetCurrentStep();
    const bool isAnyBallAllowed =
        step == TutorialMgr::BattleSelectIntro || step > TutorialMgr::BattleClickFeverBall;
    if (isAnyBallAllowed) {
        tutorial.EndSpecialUi();
        return true;
    }
    if (step == TutorialMgr::BattleClickFeverBall) {
        if (!ball.IsFever()) return false;
    } else if (step < TutorialMgr::BattleStartTapBall || step > TutorialMgr::BattleSelectIntro ||
               ball.uid != nextBallUid) {
        return false;
    } else {
        ++nextBallUid;
    }
    tutorial.NextStep();
    return true;
}

void TutorialBattleHandler::HandleInput_CountDownStart(BattleTimer& timer) {
    auto& tutorial = Service<TutorialMgr>();
    const int32_t step = tutorial.GetCurrentStep();
    const bool shouldExplainTargets = step == TutorialMgr::BattleSelectIntro &&
                                      MainGameMgr::Instance().GetBattle().currentRound == 2;
    if (shouldExplainTargets) tutorial.ResumeTutorial(step);
    timer.CountDownStart();
    if (shouldExplainTargets || step < TutorialMgr::BattleSelectIntro) timer.PauseCountDown(true);
}

void TutorialBattleHandler::OnTutorialStepChanged(int32_t step) {
    if (step == TutorialMgr::BattleSelectIntro) {
        ResumeCountDown();
        // This hint doesn't block the balls, so they can be tapped immediately.
        Service<TutorialMgr>().PushSpecialUi(TutorialMgr::SpecialDataSet::TapOn);
    } else if (step == TutorialMgr::FinishBattleIntro) {
        ResumeCountDown();
    } else if (step == TutorialMgr::BattleFillFever) {
        auto& fever = MainGameMgr::Instance().GetBattle().feverMgr;
        fever.ChangeFeverValue(BattleFeverMgr::MaxFeverValue);
    }
}

}  // namespace ruvo
