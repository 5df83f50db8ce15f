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
#include "ui/model/PopupLink.h"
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
    const auto scene = ReadBattleSceneData(data);
    if (!scene) return;
    if (scene->battleGameMode < Def::GameBattleMode::PVE) return ShowInvalidMode();
    try {
        initBattle(*scene);
    } catch (const MalformedData& problem) {
        Log::Exception("The battle cannot begin", problem);
        ShowInvalidMode();
    }
}

void MainGameScene::initBattle(const BattleSceneData& scene) {
    Log::Info(Format("selfTeamIdx {0} backgroundid {1} seed {2}", scene.battleSelfTeamIdx,
                     scene.battleBackgroundID, scene.battleDataSeed));
    Player& me = Me();
    const BattleSetup setup = PrepareBattle(scene, me, Service<LobbyController>().RivalUuid());
    links = std::make_unique<BattleLinks>(scene.battleGameMode, scene.dungeonid);
    links->whenRefused = [self = host::Ref(this)](const Refusal& refusal) {
        // A lost line leads home by itself.
        if (!self || refusal.isLineLost) return;
        if (MainGameMgr::Instance().IsWaitingForServer()) self->Start(GoHome());
    };
    ShowTapParticles(false);
    displayUI->ConnectTo(*stage);
    GetNode().Add<MainGameMgr>().Init(setup, {*stage, *displayUI, *links});
    auto* const gate = Service<host::Scenes>().FindComponent<TutorialGate>();
    if (gate && !links->IsTutorialFinished()) gate->ActiveAllUiSelectable(false);
#ifdef RUVO_DEVELOPER
    if (MainApplication::Instance().EnableDebugMode) TriggerDebugMode(true);
#endif
    TellWhyItEnds();
    RuvoList team;
    for (const NetBattleData& entry : setup.playerData) {
        team.push_back(me.Ruvos().getRuvo(entry.enermy.uid));
    }
    displayUI->PreloadBattleResultTeam(team);
}

void MainGameScene::TellWhyItEnds() {
    Keep(NotificationHelper::Instance().On(NotificationDef::kEventSocketDisconnected, [this] {
        const auto* const battle = MainGameMgr::InstanceIfAny();
        // Other battles can be resumed.
        if (!battle || !battle->IsDuel()) return;
        Def::TellInNextScene(
            links->IsGivenUp() ? "battle/result/lostClearly" : "common/networkError/title",
            LanguageMgr::getText("battle/lineLost"));
    }));
}

#ifdef RUVO_DEVELOPER
void MainGameScene::TriggerDebugMode(bool value) {
    if (!debugPanel) {
        auto& made = host::CreateFromTemplate<DebugBattleMgr>("Prefab/Developer/DebugBattleMgr",
                                                              &displayUI->GetNode());
        made.Init(MainGameMgr::Instance());
        links->isAIStopped = [panel = host::Ref(&made)] { return panel && panel->DebugStopAI(); };
        debugPanel = &made.GetNode();
    }
    debugPanel->Get<DebugBattleMgr>()->Active(value);
}
#endif

host::Routine MainGameScene::GoHome() {
    // The player reads first what the server has against it. No sign of waiting may lie over that.
    co_await host::Until([] {
        MainGameMgr::Instance().DisplayUI().StopAsking();
        return !HUDController::Instance().AnyAlert();
    });
    if (!MainGameMgr::Instance().IsWaitingForServer()) co_return;
    // The guide leads a new player to the next try.
    Def::DoInNextScene([] { Service<TutorialMgr>().RepeatStep(); });
    SceneManager::Instance().replaceScene(Def::SceneHome);
}

void MainGameScene::ShowInvalidMode() {
    Tell("battle/invaildMode/title", LanguageMgr::getText("battle/invaildMode/disc"),
         [] { SceneManager::Instance().replaceScene("Home"); });
}

}  // namespace ruvo
