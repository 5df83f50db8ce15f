#include "battle/scene/MainGameScene.h"

#include "alliance/model/AllianceManager.h"
#include "app/MainApplication.h"
#include "base/Errors.h"
#include "battle/hud/developer/DebugBattleMgr.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/BattleCharacters.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/LanguageMgr.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Dungeons.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "host/objects/Scenes.h"
#include "host/objects/Templates.h"
#include "player/model/ProfileManager.h"
#include "social/model/LobbyController.h"
#include "tutorial/TutorialGate.h"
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

/// The player's team as it is outside of battles.
std::vector<NetBattleData> LineUp(const Player& me, int32_t teamIndex) {
    const Team* const team = me.Teams().GetTeam(teamIndex);
    if (!team) throw MalformedData("there is no team " + std::to_string(teamIndex));
    std::vector<NetBattleData> entries;
    for (int32_t slot = 0; slot < Def::MaxTeamMemberCount; ++slot) {
        const std::string& uid = team->GetMember(slot);
        if (uid.empty()) continue;
        const auto ruvo = me.Ruvos().getRuvo(uid);
        if (!ruvo) throw MalformedData("the team has a member that the player lacks");
        entries.push_back(
            {slot, Def::MainGameTeamLocator{slot}, 1, false, Def::RuvoToCharacter(*ruvo)});
    }
    return entries;
}

PlayerBonuses BonusesOf(Player& me) {
    PlayerBonuses bonuses;
    bonuses.allianceRole = me.Alliance().AllianceRole();
    if (const auto alliance = me.Alliance().FullInfo()) {
        for (const auto& [id, skill] : alliance->skills) bonuses.allianceSkills.push_back(skill);
    }
    for (const auto& event : Service<StaticDataContainer>().DungeonEventDataList()) {
        const auto* const group = me.CompleteDungeon().GetUnlockEventData(event.eventgroup);
        if (group) bonuses.unlockedEvents.push_back({group->eventId, group->droprate});
    }
    return bonuses;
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
    Player& me = Service<ProfileManager>().Me();
    BattleSetup setup = PrepareBattle(Service<StaticDataContainer>(), scene,
                                      LineUp(me, scene.battleSelfTeamIdx), BonusesOf(me));
    setup.playerUuid = me.UniqueIdentitifer();
    setup.rivalUuid = Service<LobbyController>().RivalUuid();
    links = std::make_unique<BattleLinks>(scene.battleGameMode, scene.dungeonid);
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
    Keep(NotificationHelper::Instance().On(NotificationDef::kEventSocketOnError, [this] {
        if (MainGameMgr::Instance().IsWaitingForResult()) Start(GoHome());
    }));
}

void MainGameScene::TellWhyItEnds() {
    auto& bus = NotificationHelper::Instance();
    Keep(bus.On(NotificationDef::kEventSocketDisconnected, [] {
        const auto* const battle = MainGameMgr::InstanceIfAny();
        if (!battle || !battle->IsRunning()) return;
        Def::TellInNextScene("common/networkError/title", LanguageMgr::getText("battle/lineLost"));
    }));
    Keep(bus.On(NotificationDef::kEventBattlePlayerBecomeDisconnect, [] {
        Def::TellInNextScene("pvp/realtime/title", LanguageMgr::getText("battle/rivalLeft"));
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
    // The player reads first what the server has against it.
    co_await host::Until([] { return !HUDController::Instance().AnyAlert(); });
    if (MainGameMgr::Instance().IsWaitingForResult()) {
        SceneManager::Instance().replaceScene(Def::SceneHome);
    }
}

void MainGameScene::ShowInvalidMode() {
    Tell("battle/invaildMode/title", LanguageMgr::getText("battle/invaildMode/disc"),
         [] { SceneManager::Instance().replaceScene("Home"); });
}

}  // namespace ruvo
