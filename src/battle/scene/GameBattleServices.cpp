#include "battle/scene/GameBattleServices.h"

#include "app/model/LocalDataMgr.h"
#include "battle/rules/flow/BattleMessages.h"
#include "battle/rules/flow/BattleTimer.h"
#include "battle/scene/BattleAnalytics.h"
#include "battle/scene/TutorialBattleHandler.h"
#include "connection/NetworkHelper.h"
#include "connection/model/ServerLink.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "host/Random.h"
#include "player/model/ProfileManager.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {

namespace {

/// Returns the tutorial battle's handler, or null if that battle isn't in progress.
TutorialBattleHandler* GetTutorialHandler() {
    const auto& tutorial = Service<TutorialMgr>();
    return tutorial.IsFinish() ? nullptr
                               : dynamic_cast<TutorialBattleHandler*>(tutorial.CurrentHandler());
}

}  // namespace

GameBattleServices::GameBattleServices(Def::GameBattleMode mode, int32_t dungeonId)
    : mode(mode), dungeonId(dungeonId) {
    Service<TutorialMgr>().SetHandler(TutorialMgr::Battle,
                                      std::make_unique<TutorialBattleHandler>());
}

bool GameBattleServices::Send(const BattleRequest& request) {
    auto& server = Service<ServerLink>();
    if (!server.isConnected()) return false;
    return std::visit(
        [&]<class Request>(const Request& value) {
            if constexpr (std::is_same_v<Request, std::monostate>) {
                return true;
            } else {
                return server.send(value, onFailure);
            }
        },
        request);
}

void GameBattleServices::Disconnect() {
    hasPlayerLeft = true;
    NetworkHelper::Instance().Disconnect(false);
}

bool GameBattleServices::BattleAuto() const {
    return LocalDataMgr::Instance().BattleAuto;
}

void GameBattleServices::SetAutoBattle(bool value) {
    LocalDataMgr::Instance().BattleAuto = value;
}

bool GameBattleServices::ActiveBattleSpeedUp() const {
    return LocalDataMgr::Instance().ActiveBattleSpeedUp;
}

void GameBattleServices::SetBattleSpeedUp(bool value) {
    LocalDataMgr::Instance().ActiveBattleSpeedUp = value;
}

float GameBattleServices::GetRandomCommandDelay() {
    return Service<host::Random>().Range(0.1f, 1);
}

bool GameBattleServices::IsTutorialFinished() const {
    return Service<TutorialMgr>().IsFinish();
}

bool GameBattleServices::CanPause() const {
    const auto& tutorial = Service<TutorialMgr>();
    return tutorial.IsFinish() || tutorial.GetCurrentStep() != TutorialMgr::BattleTapPause;
}

void GameBattleServices::OnInputPanelShown() {
    Service<TutorialMgr>().ResumeTutorial(TutorialMgr::StartBattle);
}

void GameBattleServices::OnInputEnd() {
    Service<TutorialMgr>().EndSpecialUi();
}

std::optional<std::vector<int32_t>> GameBattleServices::GetInitBallPool() const {
    if (!GetTutorialHandler()) return std::nullopt;
    return TutorialBattleHandler::GetInitBallPool();
}

bool GameBattleServices::IsClickCorrectBall(const BattleBallData& ball) {
    auto* const tutorialHandler = GetTutorialHandler();
    return !tutorialHandler || tutorialHandler->IsClickCorrectBall(ball);
}

void GameBattleServices::HandleInput_CountDownStart(BattleTimer& timer) {
    if (auto* const tutorialHandler = GetTutorialHandler())
        return tutorialHandler->HandleInput_CountDownStart(timer);
    timer.CountDownStart();
}

void GameBattleServices::OnResultShown() {
    Service<TutorialMgr>().OnBattleResult();
}

void GameBattleServices::OnGameEnd(const BattleResultData& result) {
    auto& sounds = SoundManager::Instance();
    sounds.StopBgm();
    sounds.PlaySoundEffect(Def::SoundID::BattleResult);
    PushBattleAnalytics(mode, dungeonId, result);
    if (mode == Def::GameBattleMode::PVE && result.isWin) {
        Me().CompleteDungeon().AddResult(dungeonId, static_cast<int32_t>(result.rewardMask));
    }
}

}  // namespace ruvo
