#include "app/MainApplication.h"

#include <algorithm>

#include "app/GraphicManager.h"
#include "app/LoadingScene.h"
#include "app/model/EngineAnalyticsManager.h"
#include "app/model/Settings.h"
#include "base/Json.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "connection/MessageDump.h"
#include "connection/NetworkHelper.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/LangaugePack.h"
#include "definitions/LanguageMgr.h"
#include "definitions/Languages.h"
#include "definitions/rows/Social.h"
#include "host/device/Assets.h"
#include "host/device/Download.h"
#include "host/device/Files.h"
#include "host/device/Input.h"
#include "host/device/Preferences.h"
#include "host/device/Screen.h"
#include "host/objects/Templates.h"
#include "host/time/Clock.h"
#include "host/ui/EventSystem.h"
#include "player/model/CreatureTransferManager.h"
#include "player/model/ProfileManager.h"
#include "player/model/StartModels.h"
#include "social/model/LobbyController.h"
#include "tutorial/TutorialGate.h"
#include "tutorial/model/PopupTutorialMgr.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/ModelPopups.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

namespace {

/// Loads the texts that are needed before the downloads have finished.
void LoadLanguagePack() {
    constexpr std::string_view name = "preloadLang.json~";
    const auto text = host::ReadFile(Service<host::Assets>().Find(name));
    if (!text) return Log::Error(std::string(name) + " not found");
    Service<LangaugePack>().AddLanguageData(LangaugePack(ParseJson(*text, name), name));
}

void MapFonts() {
    for (const auto& [code, font] : languages) {
        Service<LanguageMgr>().initFontMapping(code, host::FindFont(std::string(font) + " Title"),
                                               host::FindFont(font));
    }
}

/// Increases the drag threshold on high-density screens, where a finger moves across more pixels
/// during a tap.
void ScaleDragThreshold() {
    auto& events = host::EventSystem::Current();
    const auto threshold = static_cast<int32_t>(events.DragThreshold());
    const auto density = static_cast<int32_t>(Service<host::Screen>().PixelDensity());
    events.SetDragThreshold(static_cast<float>(std::max(threshold, threshold * density / 160)));
}

}  // namespace

void MainApplication::OnInstanceCreated() {
    GetNode().PersistAcrossScenes();
    const auto& settings = Service<Settings>();
    if (settings.cleanCahe) Service<host::DownloadCache>().Clear();
    if (settings.cleanPlayerData) Service<host::Preferences>().Clear();
    if (settings.displayBuildVersion) {
        host::CreateFromTemplate("Prefab/Developer/BuildOverlay", &GetNode());
    }
    if (settings.isFPSOn) host::CreateFromTemplate("Prefab/Developer/FPSDrawer", &GetNode());
    useLocalData = settings.useLocalData;
    Service<MessageDump>().isOn = settings.shouldLogMessages;
    LoadLanguagePack();
    MapFonts();
    ConnectModelsToPopups();
    StartModels();
    TutorialData confirmStep;
    confirmStep.type = Def::TutorialType::ButtonTap;
    confirmStep.objectPath = "TroviHUD/Bg/Buttons/BtnYes";
    TutorialData tapBallStep;
    tapBallStep.id = 16;
    tapBallStep.chapter = TutorialMgr::Battle;
    tapBallStep.position = {0, 215};
    tapBallStep.objectPath = "MainGame2/BattleHUD/BallPanel/Container/5";
    auto& tutorialMgr = Service<TutorialMgr>();
    tutorialMgr.SetSpecialHandleData({confirmStep, tapBallStep});
    auto& gate = GetNode().Add<TutorialGate>();
    gate.Observe(tutorialMgr);
    gate.Observe(Service<PopupTutorialMgr>());
    GraphicManager::Instance();
    EngineAnalyticsManager::Instance();
}

void MainApplication::StartGame() {
    isRunning = true;
    Keep(NotificationHelper::Instance().On(
        NotificationDef::kEventSocketDisconnected,
        [this](bool isConnected) { OnConnectionChanged(isConnected); }));
    ScaleDragThreshold();
    SceneManager::Instance().replaceScene("BeforeStart");
}

void MainApplication::OnFrame() {
    if (!isRunning) return;
    Service<host::Clock>().SetPaused(IsTimePaused());
    if (Service<host::Input>().WasKeyPressed(host::Key::Back)) OnBackPressed();
}

bool MainApplication::IsTimePaused() const {
    const auto* const battle = MainGameMgr::TryGetInstance();
    // Duels can't be paused, nor can the search for a rival.
    if (Service<LobbyController>().IsInLobby() || (battle && battle->IsDuel())) return false;
    // Also pauses while the player is asked whether to quit a battle, because that popup covers the
    // balls.
    return isInBackground || (quitPopup && battle && battle->IsRunning());
}

void MainApplication::OnBackPressed() {
    const auto& scenes = SceneManager::Instance();
    WufScene* const scene = scenes.getScene();
    if (quitPopup || scenes.IsLoading() || scenes.IsCutSceneOpen()) return;
    if (scene && scene->CloseOverlay()) return;
    // During a tutorial, the back key only closes overlays.
    if (Service<ProfileManager>().IsSignedIn() && IsInTutorial()) return;
    if (scene && scene->OnBackPressed()) return;
    QuitGame();
}

void MainApplication::QuitGame() {
    std::string question = LanguageMgr::getText("commom/quit/desc");
    const auto* const battle = MainGameMgr::TryGetInstance();
    // Only duels need a warning, since players can repeat any other battle.
    if (battle && battle->IsDuel()) question += "\n" + LanguageMgr::getText("battle/confirm/exit");
    quitPopup = ShowConfirmation("commom/quit/title", question,
                                 [] { host::Application::Current().Quit(); });
}

void MainApplication::OnPaused(bool isPaused) {
    if (!isRunning) return;
    isInBackground = isPaused;
    if (isPaused) return EngineAnalyticsManager::Instance().PushGlobalAnalytics();
    const bool isConnected = NetworkHelper::Instance().isConnected();
    Log::Info(std::string("[OnApplicationPause] connected ") + (isConnected ? "True" : "False"));
    if (!isConnected) ReconnectAndSignIn();
}

void MainApplication::OnMessage(std::string_view name, const std::any& argument) {
    if (name != "receivedContent" && name != "NativeReceivedContent") return;
    if (const auto* const text = std::any_cast<std::string>(&argument)) {
        Service<CreatureTransferManager>().didReceivedProfileFromGameOne(*text);
    }
}

void MainApplication::OnConnectionChanged(bool isConnected) {
    if (isConnected) return;
    auto& network = NetworkHelper::Instance();
    const bool isIntentional = network.WasDisconnectedByPlayer();
    network.Disconnect(false);
    if (!isIntentional) return ReconnectAndSignIn();
    Service<ProfileManager>().clear();
    Start(ReplaceSceneWhenIdle("MainGameStart", {},
                               [] { return !Service<ProfileManager>().IsSignedIn(); }));
}

void MainApplication::ReconnectAndSignIn() {
    Start(ReplaceSceneWhenIdle("Loading", {{LoadingScene::kAction, "reload"}}, [] {
        return Service<ProfileManager>().IsSignedIn() && !NetworkHelper::Instance().isConnected();
    }));
}

host::Coroutine MainApplication::ReplaceSceneWhenIdle(std::string sceneName, Dictionary data,
                                                      std::function<bool()> shouldReplace) {
    auto& scenes = SceneManager::Instance();
    if (scenes.IsLoading()) co_await host::Until([&] { return !scenes.IsLoading(); });
    if (shouldReplace()) scenes.replaceScene(sceneName, std::move(data));
}

}  // namespace ruvo
