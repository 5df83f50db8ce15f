#include "battle/scene/BattleLinks.h"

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

/// The rules of the first battle while it is being fought, else none.
TutorialBattleHandler* FirstBattle() {
    const auto& tutorial = Service<TutorialMgr>();
    return tutorial.IsFinish() ? nullptr
                               : dynamic_cast<TutorialBattleHandler*>(tutorial.CurrentHandler());
}

}  // namespace

BattleLinks::BattleLinks(Def::GameBattleMode mode, int32_t dungeonId)
    : mode(mode), dungeonId(dungeonId) {
    Service<TutorialMgr>().SetHandler(TutorialMgr::Battle,
                                      std::make_unique<TutorialBattleHandler>());
}

bool BattleLinks::Send(const BattleRequest& request) {
    auto& server = Service<ServerLink>();
    if (!server.isConnected()) return false;
    return std::visit(
        [&]<class Request>(const Request& value) {
            if constexpr (std::is_same_v<Request, std::monostate>) {
                return true;
            } else {
                return server.send(value, whenRefused);
            }
        },
        request);
}

void BattleLinks::Disconnect() {
    isGivenUp = true;
    NetworkHelper::Instance().Disconnect(false);
}

bool BattleLinks::BattleAuto() const {
    return LocalDataMgr::Instance().BattleAuto;
}

void BattleLinks::SetBattleAuto(bool value) {
    LocalDataMgr::Instance().BattleAuto = value;
}

bool BattleLinks::ActiveBattleSpeedUp() const {
    return LocalDataMgr::Instance().ActiveBattleSpeedUp;
}

void BattleLinks::SetActiveBattleSpeedUp(bool value) {
    LocalDataMgr::Instance().ActiveBattleSpeedUp = value;
}

float BattleLinks::DrawStartOffset() {
    return Service<host::Random>().Range(0.1f, 1);
}

bool BattleLinks::IsTutorialFinished() const {
    return Service<TutorialMgr>().IsFinish();
}

bool BattleLinks::MayPause() const {
    const auto& tutorial = Service<TutorialMgr>();
    return tutorial.IsFinish() || tutorial.GetCurrentStep() != TutorialMgr::BattleTapPause;
}

void BattleLinks::OnInputShown() {
    Service<TutorialMgr>().ResumeTutorial(TutorialMgr::StartBattle);
}

void BattleLinks::OnInputEnd() {
    Service<TutorialMgr>().EndSpecialUi();
}

std::optional<std::vector<int32_t>> BattleLinks::GetInitBallPool() const {
    if (!FirstBattle()) return std::nullopt;
    return TutorialBattleHandler::GetInitBallPool();
}

bool BattleLinks::IsClickCorrectBall(const BattleBallData& ball) {
    auto* const rules = FirstBattle();
    return !rules || rules->IsClickCorrectBall(ball);
}

void BattleLinks::HandleInput_CountDownStart(BattleTimer& timer) {
    if (auto* const rules = FirstBattle()) return rules->HandleInput_CountDownStart(timer);
    timer.CountDownStart();
}

void BattleLinks::OnResultShown() {
    Service<TutorialMgr>().OnBattleResult();
}

void BattleLinks::OnGameEnd(const BattleResultData& result) {
    auto& sounds = SoundManager::Instance();
    sounds.StopBgm();
    sounds.PlaySoundEffect(Def::SoundID::BattleResult);
    PushBattleAnalytics(mode, dungeonId, result);
    if (mode == Def::GameBattleMode::PVE && result.isWin) {
        Me().CompleteDungeon().Add(dungeonId, static_cast<int32_t>(result.rewardMask));
    }
}

}  // namespace ruvo
