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
#include "host/device/Input.h"
#include "host/device/Screen.h"
#include "host/device/Sounds.h"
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

using Facts = std::map<std::string, std::string>;

void ExpectSame(const std::string& problem, const Facts& before, const Facts& now) {
    std::string differences;
    for (const auto* const facts : {&before, &now}) {
        const Facts& others = facts == &before ? now : before;
        for (const auto& [name, value] : *facts) {
            const auto found = others.find(name);
            if (found != others.end() && found->second == value) continue;
            differences += Format("\n  {0} {1}: {2}", facts == &before ? "-" : "+", name, value);
        }
    }
    if (!differences.empty()) throw std::runtime_error(problem + ":" + differences);
}

class RandomPlayer {
public:
    explicit RandomPlayer(uint32_t seed) : chance(seed) {
        packed = practice::PackAssets("assets/bundles", files.Address());
        Json version = Json::parse(packed[practice::versionFile]);
        version["skipTutorial"] = "true";
        packed[practice::versionFile] = version.dump();
        files.SetFiles(packed);
        Service<Settings>().versionPath = files.Address() + practice::versionFile;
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
    bool Fight() {
        const Ending ending = PickEnding();
        EnterBattle();
        std::string end = "left";
        int32_t rounds = 1;
        double rest = SomeTime();
        bool isCut = false;
        RunUntil(
            [&] {
                if (!IsAt("MainGame2")) return true;
                const Battle& battle = MainGameMgr::Instance().GetBattle();
                rounds = battle.currentRound;
                if (battle.IsGameEnd()) {
                    end = battle.Result() == Battle::ResultState::Victory ? "won" : "lost";
                }
                rest -= frame;
                if (rest < 0 && ending == Ending::Cut && !isCut) {
                    isCut = true;
                    Cut();
                }
                isLeaving = rest < 0 && ending == Ending::GiveUp && !battle.IsGameEnd();
                if (chance() % 6 == 0) Act();
                return false;
            },
            "end the battle");
        isLeaving = false;
        RunUntil([this] { return IsAtHome(); }, "come home");
        std::cout << Format("{0} after {1} rounds", end, rounds) << std::endl;
        CloseQuestions();
        return !isCut;
    }

    /// Plays a battle for a while without finishing it.
    void FightForAWhile() {
        EnterBattle();
        double rest = SomeTime();
        RunUntil(
            [&] {
                if (chance() % 6 == 0 && IsAt("MainGame2")) Act();
                return (rest -= frame) < 0;
            },
            "fight");
    }

    /// Logs in again, and throws if this changes the player's data in the game.
    void CompareWithServer() {
        const Facts here = ClientTrace::CurrentState();
        Cut();
        RunUntil([] { return !IsAt("Home"); }, "lose the connection");
        RunUntil([this] { return IsAtHome(); }, "come home again");
        ExpectSame("The server knows another player", here, ClientTrace::CurrentState());
        CloseQuestions();
    }

    /// Returns the state of the home screen, such as the number of components of each type. It must
    /// be the same after each battle.
    static Facts HomeState() {
        // Waits until the music has faded in.
        host::Application::Current().RunFor(5);
        std::map<std::string, int> counts;
        for (const auto* const one :
             Service<host::Scenes>().FindComponents<host::Component>(true)) {
            ++counts[one->Type().name];
        }
        const auto& clock = Service<host::Clock>();
        Facts state{{"music", Service<host::Sounds>().Music()},
                    {"speed", Format("{0}", clock.TimeScale())},
                    {"fixed step", Format("{0}", clock.FixedDelta())}};
        for (const auto& [type, count] : counts) state[type] = std::to_string(count);
        return state;
    }

private:
    enum class Ending { Result, GiveUp, Cut };
    static constexpr double frame = 1.0 / 30;

    static bool IsAt(std::string_view scene) {
        const auto& scenes = SceneManager::Instance();
        return !scenes.IsLoading() && scenes.getCurrentSceneName() == scene;
    }

    bool IsAtHome() const { return IsAt("Home") && !isCutOff; }

    Ending PickEnding() {
        const auto drawn = chance() % 10;
        return drawn == 0 ? Ending::Cut : drawn <= 2 ? Ending::GiveUp : Ending::Result;
    }

    /// Returns a random number of seconds after which the player leaves the battle.
    double SomeTime() { return std::uniform_real_distribution(5.0, 90.0)(chance); }

    /// Runs the game until the condition is true, and throws if that takes too long. Game time runs
    /// faster than real time, but the server responds in real time.
    template <class Condition>
    void RunUntil(const Condition& condition, const std::string& what) {
        constexpr int frames = 30 * 60 * 15;
        for (int i = 0; i < frames; ++i) {
            if (condition()) return;
            host::Application::Current().AdvanceFrame(frame);
            const auto* const game = IsAt("MainGame2") ? MainGameMgr::TryGetInstance() : nullptr;
            if (!game || game->GetBattle().IsGameEnd()) {
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
        }
        std::string seen = Format("{0}, speed {1}", SceneManager::Instance().getCurrentSceneName(),
                                  Service<host::Clock>().TimeScale());
        for (const HUD* const hud : Service<host::Scenes>().FindComponents<HUD>()) {
            seen += ", " + hud->GetNode().Name();
            for (const auto* const text : hud->GetNode().GetAllInChildren<host::Text>()) {
                seen += " \"" + text->GetText() + "\"";
            }
        }
        throw std::runtime_error("The player can't " + what + ". On the screen: " + seen);
    }

    void StartServer() {
        server.emplace(practice::PracticeServer::Options{.folder = folder, .port = port});
        port = server->Port();
        Service<Settings>().serverPort = port;
    }
    void Cut() {
        isCutOff = true;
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
        RunUntil([] { return IsAt("Home"); }, "come home");
    }

    static bool TryTap(std::string_view path) {
        if (!Service<host::Scenes>().FindNodeByPath(path)) return false;
        host::Finger().Tap(path);
        return true;
    }
    /// Closes all popups, and declines to resume a battle.
    void CloseQuestions() {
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
        CloseQuestions();
        constexpr int32_t firstLevel = 101;
        Service<ServerLink>().send(
            C2SEnterDungeonRequest::Build(firstLevel, {}, Me().Teams().LastSelectedTeam()));
        RunUntil([] { return IsAt("MainGame2"); }, "enter the battle");
    }

    /// Performs a random action that players can take in a battle.
    void Act() {
        if (TryTap(std::string("TroviHUD/Bg/Buttons/") + (isLeaving ? "BtnYes" : "BtnNo"))) {
            return;
        }
        if (Service<host::Scenes>().FindNodeByPath("BattleSettingHUD")) {
            return host::Finger().Tap(isLeaving           ? "BattleSettingHUD/bg/BtnExit"
                                      : chance() % 2 == 0 ? "BattleSettingHUD/bg/BtnBack"
                                                          : "BattleSettingHUD/bg/BtnExit");
        }
        const std::string hud = "MainGame2/BattleHUD/";
        const auto drawn = chance() % 100;
        if (isLeaving || drawn < 3) {
            TryTap(hud + "SettingGroup/btnSetting");
        } else if (drawn < 5) {
            TryTap(hud + "RightBottom/tgAuto");
        } else if (drawn < 8) {
            TryTap(hud + "RightBottom/tgSpeedUp");
        } else if (drawn < 9) {
            Service<host::Input>().Type(host::Key::Back);
        } else if (drawn < 10) {
            constexpr Vector2 screens[] = {{704, 1254}, {540, 960}, {1080, 2400}, {1536, 2048}};
            Service<host::Screen>().Resize(screens[chance() % std::size(screens)]);
            host::Application::Current().AdvanceFrame();
        } else if (drawn < 11) {
            host::Application::Current().SetPaused(true);
            host::Application::Current().SetPaused(false);
        } else if (drawn < 20 || HUDController::Instance().AnyAlert()) {
            TapAnywhere();
        } else if (drawn < 30) {
            Aim();
        } else {
            TapBall();
        }
    }

    void TapAnywhere() {
        const auto fraction = [this] { return std::uniform_real_distribution<float>()(chance); };
        host::Finger().Tap(Vector2(Service<host::Screen>().Size()) *
                           Vector2(fraction(), fraction()));
    }

    /// Taps a random enemy. Does nothing outside the input phase, because the camera may not show
    /// all faces then.
    void Aim() {
        const MainGameMgr& game = MainGameMgr::Instance();
        if (!game.input.IsCountDownStart()) return;
        const Battle& battle = game.GetBattle();
        const auto enemies = battle.enemyTeam.GetNotDeadCharacters();
        if (enemies.empty()) return;
        ZeqCharacter* const enemy = enemies[chance() % enemies.size()];
        const auto* const body = ZeqCharacter3DManager::Instance().GetCharacter(*enemy);
        const auto* const marks = Service<host::Scenes>().FindComponent<SelectTargetMgr>();
        if (!body || !marks || marks->GetTarget() == body) return;
        const Vector3 face =
            body->GetLocator(Def::CharacterLocator::Head).transform.WorldPosition();
        host::Finger().Tap(Vector2(CameraMotionMgr::Instance().MainCam().ToScreen(face)));
        if (marks->GetTarget() != body || battle.selfTeam.GetTarget() != enemy) {
            throw std::runtime_error("Tapping an enemy didn't select it as the target");
        }
    }

    /// Taps a random ball. Does nothing outside the input phase.
    void TapBall() {
        const MainGameMgr& game = MainGameMgr::Instance();
        if (!game.input.IsCountDownStart() && !game.qte.IsCountDownStart()) return;
        const host::Node* const tray =
            Service<host::Scenes>().FindNodeByPath("MainGame2/BattleHUD/BallPanel/Container");
        if (!tray) throw std::runtime_error("Can't find the ball tray");
        const auto* const rect = host::RectTransform::Of(tray);
        std::vector<const UIBattleBallCell*> seen;
        for (const auto* const cell : tray->GetAllInChildren<UIBattleBallCell>()) {
            // Tapped balls are in the tray, too, until they are reused.
            if (!cell->GetNode().IsActive()) continue;
            const Vector2 middle(cell->GetNode().transform.WorldPosition());
            if (rect->GetRect().Contains(rect->FromScreen(middle))) {
                seen.push_back(cell);
            }
        }
        if (seen.empty()) throw std::runtime_error("There are no balls to tap");
        const auto* const cell = seen[chance() % seen.size()];
        const int32_t uid = cell->BallUID();
        const Vector2 before(cell->GetNode().transform.WorldPosition());
        // Skips taps that the game would ignore as the second half of a double click.
        if (!host::EventSystem::Current().CanTapAt(before)) return;
        // Some players use both thumbs.
        host::Finger finger(chance() % 2 + 1);
        finger.Press(before);
        const Vector2 after(cell->GetNode().transform.WorldPosition());
        finger.Release();
        // Balls that are falling fast are easy to miss.
        constexpr float maxMovement = 20;
        if (!cell->IsFever() && glm::distance(before, after) < maxMovement &&
            game.GetBattle().ballPoolManager.GetCurrentBall(uid)) {
            throw std::runtime_error("Tapping a ball didn't remove it");
        }
    }

    std::mt19937 chance;
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("hands-" + practice::RandomId(8));
    practice::FileServer files;
    practice::WebFiles packed;
    uint16_t port = 0;
    std::optional<practice::PracticeServer> server;
    bool isLeaving = false;
    /// True from a disconnect until the next login, even before the game detects the disconnect.
    bool isCutOff = false;
    const Subscription logins = Service<ProfileManager>().OnSignedIn.Subscribe(
        [this](Player&, const NetProfile&) { isCutOff = false; });
    const Subscription slowdown = SlowDownWhileWaiting(host::Application::Current());
};

/// A log capture that prints its last entries if an exception is thrown.
class FailureLog {
public:
    ~FailureLog() {
        if (std::uncaught_exceptions() == 0) return;
        constexpr std::size_t most = 30;
        const auto entries = log.Entries();
        for (std::size_t i = entries.size() - std::min(entries.size(), most); i < entries.size();
             ++i) {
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
    Facts afterBattle, afterLogin;
    const auto compare = [](Facts& first) {
        const Facts now = RandomPlayer::HomeState();
        // The first battle creates objects that are kept for all others.
        if (first.empty()) first = now;
        ExpectSame("The battle has left objects or changes behind", first, now);
    };
    for (int i = 0; i < battles; ++i) {
        const FailureLog log;
        if (player.Fight()) compare(afterBattle);
        player.CompareWithServer();
        compare(afterLogin);
        log.ExpectNoErrors();
    }
    player.FightForAWhile();
}

void Run(int battles, uint32_t seed) {
    constexpr int perEvening = 5;
    for (; battles > 0; battles -= perEvening) {
        std::cout << "Player " << seed << std::endl;
        PlaySession(std::min(battles, perEvening), seed++);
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
