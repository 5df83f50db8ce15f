#include "battle/scene/MainGameScene.h"

#include "app/MainApplication.h"
#include "base/Errors.h"
#include "battle/hud/developer/DebugBattleMgr.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/LanguageMgr.h"
#include "definitions/def/Screens.h"
#include "host/objects/Scenes.h"
#include "host/objects/Templates.h"
#include "player/model/ProfileManager.h"
#include "social/model/LobbyController.h"
#include "tutorial/TutorialGate.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/effects/TapParticleMgr.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/resources/SoundManager.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

namespace {

void ShowTapParticles(bool value) {
    if (auto* const particles = TapParticleMgr::Instance()) particles->SetActive(value);
}

}  // namespace

void MainGameScene::OnStarted() {
    SoundManager::Instance().PlayBgm(Def::BgmID::BattleLoop);
}

void MainGameScene::OnDestroyed() {
    ShowTapParticles(true);
}

void MainGameScene::onSceneLoaded(const Dictionary& data) {
    const auto sceneData = ParseBattleSceneData(data);
    if (!sceneData) return;
    if (sceneData->gameMode < Def::GameBattleMode::PVE) return ShowInvalidBattleError();
    try {
        initBattle(*sceneData);
    } catch (const MalformedDataError& error) {
        Log::Exception("Can't start the battle", error);
        ShowInvalidBattleError();
    }
}

void MainGameScene::initBattle(const BattleSceneData& sceneData) {
    Log::Info(Format("selfTeamIdx {0} backgroundid {1} seed {2}", sceneData.playerTeamIndex,
                     sceneData.backgroundId, sceneData.seed));
    Player& me = Me();
    const BattleSetup setup =
        CreateBattleSetup(sceneData, me, Service<LobbyController>().OpponentUuid());
    services = std::make_unique<GameBattleServices>(sceneData.gameMode, sceneData.dungeonid);
    services->onFailure = [self = host::Ref(this)](const RequestFailure& failure) {
        // After a disconnect, the game leaves the battle anyway.
        if (!self || failure.isDisconnected) return;
        if (MainGameMgr::Instance().IsWaitingForServer()) self->Start(ReturnHomeAfterFailure());
    };
    ShowTapParticles(false);
    battleUi->ConnectBattlefield(*battlefield);
    GetNode().Add<MainGameMgr>().Init(setup, {*battlefield, *battleUi, *services});
    auto* const tutorialGate = Service<host::Scenes>().FindComponent<TutorialGate>();
    if (tutorialGate && !services->IsTutorialFinished()) tutorialGate->ActiveAllUiSelectable(false);
#ifdef RUVO_DEVELOPER
    if (MainApplication::Instance().EnableDebugMode) TriggerDebugMode(true);
#endif
    SubscribeToDisconnects();
    RuvoList team;
    for (const NetBattleData& entry : setup.playerData) {
        team.push_back(me.Ruvos().getRuvo(entry.enermy.uid));
    }
    battleUi->PreloadBattleResultTeam(team);
}

void MainGameScene::SubscribeToDisconnects() {
    Keep(NotificationHelper::Instance().On(NotificationDef::kEventSocketDisconnected, [this] {
        const auto* const battle = MainGameMgr::TryGetInstance();
        // Only duels end with a disconnect. Other battles can be resumed.
        if (!battle || !battle->IsDuel()) return;
        Def::ShowMessageInNextScene(
            services->HasPlayerLeft() ? "battle/result/lostClearly" : "common/networkError/title",
            LanguageMgr::getText("battle/lineLost"));
    }));
}

#ifdef RUVO_DEVELOPER
void MainGameScene::TriggerDebugMode(bool value) {
    if (!debugPanel) {
        auto& newPanel = host::CreateFromTemplate<DebugBattleMgr>("Prefab/Developer/DebugBattleMgr",
                                                                  &battleUi->GetNode());
        newPanel.Init(MainGameMgr::Instance());
        services->isAIStopped = [panel = host::Ref(&newPanel)] {
            return panel && panel->IsAIStopped();
        };
        debugPanel = &newPanel.GetNode();
    }
    debugPanel->Get<DebugBattleMgr>()->Active(value);
}
#endif

host::Coroutine MainGameScene::ReturnHomeAfterFailure() {
    // Waits until the player has closed the server's error message. The loading popup must not
    // cover it in the meantime.
    co_await host::Until([] {
        MainGameMgr::Instance().GetUI().CloseWaitingPopups();
        return !HUDController::Instance().AnyAlert();
    });
    if (!MainGameMgr::Instance().IsWaitingForServer()) co_return;
    // Repeats the current tutorial step, if any, so that new players are guided to try again.
    Def::RunInNextScene([] { Service<TutorialMgr>().RetryStep(); });
    SceneManager::Instance().replaceScene(Def::SceneHome);
}

void MainGameScene::ShowInvalidBattleError() {
    ShowMessage("battle/invaildMode/title", LanguageMgr::getText("battle/invaildMode/disc"),
                [] { SceneManager::Instance().replaceScene("Home"); });
}

}  // namespace ruvo
