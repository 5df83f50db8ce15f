#include <glm/geometric.hpp>
#include <iostream>
#include <optional>
#include <random>
#include <thread>

#include "app/Components.h"
#include "app/GameStartScene.h"
#include "app/MainApplication.h"
#include "app/model/Settings.h"
#include "base/CommandLine.h"
#include "base/Log.h"
#include "battle/hud/SelectTargetMgr.h"
#include "battle/hud/UIBattleBallCell.h"
#include "battle/presentation/CameraMotionMgr.h"
#include "battle/presentation/ZeqCharacter3DManager.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "connection/answers/MainGameControl.h"
#include "connection/model/ServerLink.h"
#include "creatures/model/Team.h"
#include "definitions/StaticDataContainer.h"
#include "host/device/AudioPlayer.h"
#include "host/device/Input.h"
#include "host/device/Screen.h"
#include "host/objects/Scenes.h"
#include "host/time/Clock.h"
#include "host/ui/Finger.h"
#include "host/ui/StartUi.h"
#include "host/ui/Text.h"
#include "player/model/ProfileManager.h"
#include "practice-server/FileServer.h"
#include "practice-server/PracticeServer.h"
#include "tests/screens/Patience.h"
#include "tools/play/ClientTrace.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/BattleRequests.h"

/// Plays battles in the real game with random taps.
namespace ruvo {
namespace {

using StateValues = std::map<std::string, std::string>;

void ExpectSame(const std::string& errorMessage, const StateValues& before,
                const StateValues& now) {
    std::string differences;
    for (const auto* const facts : {&before, &now}) {
        const StateValues& others = facts == &before ? now : before;
        for (const auto& [name, value] : *facts) {
            const auto found = others.find(name);
            if (found != others.end() && found->second == value) continue;
            differences += Format("\n  {0} {1}: {2}", facts == &before ? "-" : "+", name, value);
        }
    }
    if (!differences.empty()) throw std::runtime_error(errorMessage + ":" + differences);
}

class RandomPlayer {
public:
    explicit RandomPlayer(uint32_t seed) : randomEngine(seed) {
        servedFiles = practice::PackAssets("assets/bundles", files.GetBaseUrl());
        Json version = Json::parse(servedFiles[practice::versionFilePath]);
        version["skipTutorial"] = "true";
        servedFiles[practice::versionFilePath] = version.dump();
        files.SetFiles(servedFiles);
        Service<Settings>().versionUrl = files.GetBaseUrl() + practice::versionFilePath;
        MainApplication::Instance().GetNode().Add<MainGameControl>();
        MainApplication::Instance().StartGame();
        // The server uses the tables that the game downloads.
        RunUntil([] { return Service<StaticDataContainer>().IsLoaded(); }, "download");
        StartServer();
        MainApplication::Instance().appConfig->SetServerDomain("127.0.0.1", port);
        LogIn();
    }
    ~RandomPlayer() {
        server.reset();
        std::filesystem::remove_all(folder);
    }

    /// Plays a battle until the player is back on the home screen. Returns false if the player was
    /// disconnected and had to log in again.
    bool PlayBattle() {
        const Ending plannedEnding = PickEnding();
        EnterBattle();
        std::string outcome = "left";
        int32_t rounds = 1;
        double remainingTime = PickLeaveTime();
        bool hasDisconnected = false;
        RunUntil(
            [&] {
                if (!IsInScene("MainGame2")) return true;
                const Battle& battle = MainGameMgr::Instance().GetBattle();
                rounds = battle.currentRound;
                if (battle.IsGameEnd()) {
                    outcome = battle.Result() == Battle::ResultState::Victory ? "won" : "lost";
                }
                remainingTime -= frameDuration;
                if (remainingTime < 0 && plannedEnding == Ending::Disconnect && !hasDisconnected) {
                    hasDisconnected = true;
                    Disconnect();
                }
                isLeaving =
                    remainingTime < 0 && plannedEnding == Ending::Surrender && !battle.IsGameEnd();
                if (randomEngine() % 6 == 0) PerformRandomAction();
                return false;
            },
            "end the battle");
        isLeaving = false;
        RunUntil([this] { return IsOnHomeScreen(); }, "come home");
        std::cout << Format("{0} after {1} rounds", outcome, rounds) << std::endl;
        ClosePopups();
        return !hasDisconnected;
    }

    /// Plays a battle for a while without finishing it.
    void PlayUnfinishedBattle() {
        EnterBattle();
        double remainingTime = PickLeaveTime();
        RunUntil(
            [&] {
                if (randomEngine() % 6 == 0 && IsInScene("MainGame2")) PerformRandomAction();
                return (remainingTime -= frameDuration) < 0;
            },
            "fight");
    }

    /// Logs in again, and throws if the server's data differs from the data in the game.
    void CompareWithServer() {
        const StateValues clientState = ClientTrace::GetCurrentState();
        Disconnect();
        RunUntil([] { return !IsInScene("Home"); }, "lose the connection");
        RunUntil([this] { return IsOnHomeScreen(); }, "come home again");
        ExpectSame("The server knows another player", clientState, ClientTrace::GetCurrentState());
        ClosePopups();
    }

    /// Returns the state of the home screen, such as the number of components of each type. It must
    /// be the same after each battle.
    static StateValues GetHomeState() {
        // Waits until the music has faded in.
        host::Application::Current().RunFor(5);
        std::map<std::string, int> counts;
        for (const auto* const component :
             Service<host::Scenes>().FindComponents<host::Component>(true)) {
            ++counts[component->Type().name];
        }
        const auto& clock = Service<host::Clock>();
        StateValues state{{"music", Service<host::AudioPlayer>().MusicPath()},
                          {"speed", Format("{0}", clock.TimeScale())},
                          {"fixed step", Format("{0}", clock.FixedDeltaTime())}};
        for (const auto& [type, count] : counts) state[type] = std::to_string(count);
        return state;
    }

private:
    enum class Ending { Result, Surrender, Disconnect };
    static constexpr double frameDuration = 1.0 / 30;

    static bool IsInScene(std::string_view scene) {
        const auto& scenes = SceneManager::Instance();
        return !scenes.IsLoading() && scenes.getCurrentSceneName() == scene;
    }

    bool IsOnHomeScreen() const { return IsInScene("Home") && !isDisconnected; }

    Ending PickEnding() {
        const auto roll = randomEngine() % 10;
        return roll == 0 ? Ending::Disconnect : roll <= 2 ? Ending::Surrender : Ending::Result;
    }

    /// Returns a random number of seconds after which the player leaves the battle.
    double PickLeaveTime() { return std::uniform_real_distribution(5.0, 90.0)(randomEngine); }

    /// Runs the game until the condition is true, and throws if that takes too long. Game time runs
    /// faster than real time, but the server responds in real time.
    template <class Condition>
    void RunUntil(const Condition& condition, const std::string& goal) {
        constexpr int frames = 30 * 60 * 15;
        for (int i = 0; i < frames; ++i) {
            if (condition()) return;
            host::Application::Current().AdvanceFrame(frameDuration);
            const auto* const game =
                IsInScene("MainGame2") ? MainGameMgr::TryGetInstance() : nullptr;
            if (!game || game->GetBattle().IsGameEnd()) {
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
        }
        std::string screenContent =
            Format("{0}, speed {1}", SceneManager::Instance().getCurrentSceneName(),
                   Service<host::Clock>().TimeScale());
        for (const HUD* const hud : Service<host::Scenes>().FindComponents<HUD>()) {
            screenContent += ", " + hud->GetNode().Name();
            for (const auto* const text : hud->GetNode().GetAllInChildren<host::Text>()) {
                screenContent += " \"" + text->GetText() + "\"";
            }
        }
        throw std::runtime_error("The player can't " + goal + ". On the screen: " + screenContent);
    }

    void StartServer() {
        server.emplace(practice::PracticeServer::Options{.folder = folder, .port = port});
        port = server->Port();
        Service<Settings>().serverPort = port;
    }
    void Disconnect() {
        isDisconnected = true;
        server.reset();
        StartServer();
    }

    void LogIn() {
        RunUntil(
            [] {
                const auto* const title =
                    dynamic_cast<GameStartScene*>(SceneManager::Instance().getScene());
                return title && title->CurrentStatus() == GameStartScene::Status::Finish;
            },
            "see the title");
        host::Finger().Tap("UIHolder/GameStartUILayer/Content/BtnStartGame");
        const std::string field = "CreateProfileHUD/Bg/Content/txtPlayerName/InputField";
        RunUntil([&] { return TryTap(field); }, "enter a name");
        Service<host::Input>().Type("Mochi");
        host::Application::Current().RunFor(0.5);
        host::Finger().Tap("CreateProfileHUD/Bg/BtnConfirm");
        RunUntil([] { return IsInScene("Home"); }, "come home");
    }

    static bool TryTap(std::string_view path) {
        if (!Service<host::Scenes>().FindNodeByPath(path)) return false;
        host::Finger().Tap(path);
        return true;
    }
    /// Closes all popups, and declines to resume a battle.
    void ClosePopups() {
        host::Application::Current().RunFor(1);
        RunUntil(
            [] {
                const HUD* const hud = Service<host::Scenes>().FindComponent<HUD>();
                if (!hud) return !IsWaitingForServer();
                const std::string popup = hud->GetNode().Name() + "/Bg/";
                for (const char* button : {"BtnCloseHUD", "Buttons/BtnConfirm", "Buttons/BtnNo"}) {
                    if (TryTap(popup + button)) break;
                }
                host::Application::Current().RunFor(1);
                return false;
            },
            "close the popups");
    }
    void EnterBattle() {
        ClosePopups();
        constexpr int32_t firstLevel = 101;
        Service<ServerLink>().send(
            C2SEnterDungeonRequest::Build(firstLevel, {}, Me().Teams().LastSelectedTeam()));
        RunUntil([] { return IsInScene("MainGame2"); }, "enter the battle");
    }

    /// Performs a random action that players can take in a battle.
    void PerformRandomAction() {
        if (TryTap(std::string("TroviHUD/Bg/Buttons/") + (isLeaving ? "BtnYes" : "BtnNo"))) {
            return;
        }
        if (Service<host::Scenes>().FindNodeByPath("BattleSettingHUD")) {
            return host::Finger().Tap(isLeaving                 ? "BattleSettingHUD/bg/BtnExit"
                                      : randomEngine() % 2 == 0 ? "BattleSettingHUD/bg/BtnBack"
                                                                : "BattleSettingHUD/bg/BtnExit");
        }
        const std::string hud = "MainGame2/BattleHUD/";
        const auto roll = randomEngine() % 100;
        if (isLeaving || roll < 3) {
            TryTap(hud + "SettingGroup/btnSetting");
        } else if (roll < 5) {
            TryTap(hud + "RightBottom/tgAuto");
        } else if (roll < 8) {
            TryTap(hud + "RightBottom/tgSpeedUp");
        } else if (roll < 9) {
            Service<host::Input>().Type(host::Key::Back);
        } else if (roll < 10) {
            constexpr Vector2 screens[] = {{704, 1254}, {540, 960}, {1080, 2400}, {1536, 2048}};
            Service<host::Screen>().Resize(screens[randomEngine() % std::size(screens)]);
            host::Application::Current().AdvanceFrame();
        } else if (roll < 11) {
            host::Application::Current().SetPaused(true);
            host::Application::Current().SetPaused(false);
        } else if (roll < 20 || HUDController::Instance().AnyAlert()) {
            TapAnywhere();
        } else if (roll < 30) {
            TapEnemy();
        } else {
            TapBall();
        }
    }

    void TapAnywhere() {
        const auto fraction = [this] {
            return std::uniform_real_distribution<float>()(randomEngine);
        };
        host::Finger().Tap(Vector2(Service<host::Screen>().Size()) *
                           Vector2(fraction(), fraction()));
    }

    /// Taps a random enemy. Does nothing outside the input phase, because the camera may not show
    /// all faces then.
    void TapEnemy() {
        const MainGameMgr& game = MainGameMgr::Instance();
        if (!game.input.IsCountDownRunning()) return;
        const Battle& battle = game.GetBattle();
        const auto enemies = battle.enemyTeam.GetNotDeadCharacters();
        if (enemies.empty()) return;
        ZeqCharacter* const enemy = enemies[randomEngine() % enemies.size()];
        const auto* const characterModel = ZeqCharacter3DManager::Instance().GetCharacter(*enemy);
        const auto* const targetMgr = Service<host::Scenes>().FindComponent<SelectTargetMgr>();
        if (!characterModel || !targetMgr || targetMgr->GetTarget() == characterModel) return;
        const Vector3 face =
            characterModel->GetLocator(Def::CharacterLocator::Head).transform.WorldPosition();
        host::Finger().Tap(Vector2(CameraMotionMgr::Instance().MainCam().WorldToScreen(face)));
        if (targetMgr->GetTarget() != characterModel || battle.selfTeam.GetTarget() != enemy) {
            throw std::runtime_error("Tapping an enemy didn't select it as the target");
        }
    }

    /// Taps a random ball. Does nothing unless a countdown is running.
    void TapBall() {
        const MainGameMgr& game = MainGameMgr::Instance();
        if (!game.input.IsCountDownRunning() && !game.qte.IsCountDownRunning()) return;
        const host::Node* const tray =
            Service<host::Scenes>().FindNodeByPath("MainGame2/BattleHUD/BallPanel/Container");
        if (!tray) throw std::runtime_error("Can't find the ball tray");
        const auto* const rect = host::RectTransform::Of(tray);
        std::vector<const UIBattleBallCell*> visibleBalls;
        for (const auto* const cell : tray->GetAllInChildren<UIBattleBallCell>()) {
            // Skips tapped balls, which stay in the tray until they are reused.
            if (!cell->GetNode().IsActive()) continue;
            const Vector2 center(cell->GetNode().transform.WorldPosition());
            if (rect->GetRect().Contains(rect->ScreenToLocal(center))) {
                visibleBalls.push_back(cell);
            }
        }
        if (visibleBalls.empty()) throw std::runtime_error("There are no balls to tap");
        const auto* const cell = visibleBalls[randomEngine() % visibleBalls.size()];
        const int32_t uid = cell->BallUID();
        const Vector2 positionBefore(cell->GetNode().transform.WorldPosition());
        // Skips taps that the game would ignore as the second half of a double click.
        if (!host::EventSystem::Current().CanTapAt(positionBefore)) return;
        // Some players use both thumbs.
        host::Finger finger(randomEngine() % 2 + 1);
        finger.Press(positionBefore);
        const Vector2 positionAfter(cell->GetNode().transform.WorldPosition());
        finger.Release();
        // Balls that are falling fast are easy to miss.
        constexpr float maxMovement = 20;
        if (!cell->IsFever() && glm::distance(positionBefore, positionAfter) < maxMovement &&
            game.GetBattle().ballPoolMgr.GetCurrentBall(uid)) {
            throw std::runtime_error("Tapping a ball didn't remove it");
        }
    }

    std::mt19937 randomEngine;
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("hands-" + practice::GenerateSecureId(8));
    practice::FileServer files;
    practice::WebFiles servedFiles;
    uint16_t port = 0;
    std::optional<practice::PracticeServer> server;
    bool isLeaving = false;
    /// True from a disconnect until the next login, even before the game detects the disconnect.
    bool isDisconnected = false;
    const Subscription loginSubscription = Service<ProfileManager>().OnSignedIn.Subscribe(
        [this](Player&, const NetProfile&) { isDisconnected = false; });
    const Subscription slowdownSubscription = SlowDownWhileWaiting(host::Application::Current());
};

/// A log capture that prints its last entries if an exception is thrown.
class FailureLog {
public:
    ~FailureLog() {
        if (std::uncaught_exceptions() == 0) return;
        constexpr std::size_t maxEntries = 30;
        const auto entries = log.Entries();
        for (std::size_t i = entries.size() - std::min(entries.size(), maxEntries);
             i < entries.size(); ++i) {
            std::cerr << entries[i].text << '\n';
        }
    }
    void ExpectNoErrors() const {
        for (const Log::Entry& entry : log.Entries()) {
            if (entry.level == Log::Level::Error) throw std::runtime_error(entry.text);
        }
    }

private:
    Log::Capture log;
};

/// Simulates a player, from the first start of the game until it is closed.
void PlaySession(int battles, uint32_t seed) {
    const host::Application application;
    host::StartUi();
    Service<host::Screen>().Resize({704, 1254});
    RegisterComponents();
    practice::SeedRandom(seed);
    RandomPlayer player(seed);
    // The home screen has different objects after a battle than after a login.
    StateValues afterBattle, afterLogin;
    const auto compare = [](StateValues& first) {
        const StateValues now = RandomPlayer::GetHomeState();
        // The first battle creates objects that are kept for all others.
        if (first.empty()) first = now;
        ExpectSame("The battle has left objects or changes behind", first, now);
    };
    for (int i = 0; i < battles; ++i) {
        const FailureLog log;
        if (player.PlayBattle()) compare(afterBattle);
        player.CompareWithServer();
        compare(afterLogin);
        log.ExpectNoErrors();
    }
    player.PlayUnfinishedBattle();
}

void Run(int battles, uint32_t seed) {
    constexpr int battlesPerSession = 5;
    for (; battles > 0; battles -= battlesPerSession) {
        std::cout << "Player " << seed << std::endl;
        PlaySession(std::min(battles, battlesPerSession), seed++);
    }
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    int battles = 100;
    uint32_t seed = 1;
    ruvo::CommandLine line("battle_hands",
                           "Plays battles in the real game with random taps on balls, enemies, "
                           "buttons and popups.\nSometimes the player gives up or loses the "
                           "connection. Every five battles, the game is closed\nduring a battle, "
                           "and a new player starts. Run it from the project's root.");
    line.add_option("BATTLES", battles, "Number of battles (default: 100)")
        ->check(ruvo::CommandLine::Count());
    line.add_option("SEED", seed, "Seed of the first player (default: 1)");
    line.footer(
        "Exit status: 0 for success, 1 if a battle hangs, a tap has no effect, objects are left "
        "behind,\nan error is logged, or the game and the server have different data.");
    return line.Run(count, arguments, [&] { ruvo::Run(battles, seed); });
}
