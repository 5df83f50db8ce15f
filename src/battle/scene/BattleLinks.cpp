#include "battle/scene/BattleLinks.h"

#include "battle/scene/BattleAnalytics.h"
#include "app/model/LocalDataMgr.h"
#include "connection/NetworkHelper.h"
#include "connection/model/ServerLink.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "host/Random.h"
#include "player/model/ProfileManager.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {

bool BattleLinks::Send(const BattleRequest& request) {
    const auto& server = Service<ServerLink>();
    if (!server.isConnected()) return false;
    std::visit(
        [&]<class Request>(const Request& value) {
            if constexpr (!std::is_same_v<Request, std::monostate>) server.send(value);
        },
        request);
    return true;
}

void BattleLinks::Disconnect() {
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

void BattleLinks::OnGameEnd(const BattleResultData& result) {
    auto& sounds = SoundManager::Instance();
    sounds.StopBgm();
    sounds.PlaySoundEffect(Def::SoundID::BattleResult);
    PushBattleAnalytics(mode, dungeonId, result);
    if (mode == Def::GameBattleMode::PVE && result.isWin) {
        Service<ProfileManager>().Me().CompleteDungeon().Add(
            dungeonId, static_cast<int32_t>(result.rewardMask));
    }
}

}  // namespace ruvo
