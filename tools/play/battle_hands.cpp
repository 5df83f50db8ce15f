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
#include "host/ui/Interface.h"
#include "host/ui/Text.h"
#include "player/model/ProfileManager.h"
#include "practice-server/FileServer.h"
#include "practice-server/PracticeServer.h"
#include "tests/screens/Patience.h"
#include "tools/play/ClientTrace.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/BattleRequests.h"

/// Fights battles with a finger that touches whatever there is.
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

class Hands {
public:
    explicit Hands(uint32_t seed) : chance(seed) {
        packed = practice::PackAssets("assets/bundles", files.Address());
        Json version = Json::parse(packed[practice::versionFile]);
        version["skipTutorial"] = "true";
        packed[practice::versionFile] = version.dump();
        files.Offer(packed);
        Service<Settings>().versionPath = files.Address() + practice::versionFile;
        MainApplication::Instance().GetNode().Add<MainGameControl>();
        MainApplication::Instance().StartGame();
        // The server reads the tables that the download brings.
        PlayUntil([] { return Service<StaticDataContainer>().IsLoaded(); }, "download");
        StartServer();
        MainApplication::Instance().appConfig->SetServerDomain("127.0.0.1", port);
        LogIn();
    }
    ~Hands() {
        server.reset();
        std::filesystem::remove_all(folder);
    }

    /// False when the line was cut, so that a login has led home.
    bool Fight() {
        const Ending ending = DrawEnding();
        EnterBattle();
        std::string end = "left";
        int32_t rounds = 1;
        double rest = SomeTime();
        bool isCut = false;
        PlayUntil(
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
        PlayUntil([this] { return IsAtHome(); }, "come home");
        std::cout << Format("{0} after {1} rounds", end, rounds) << std::endl;
        CloseQuestions();
        return !isCut;
    }

    /// Leaves the game in a battle that goes on.
    void FightForAWhile() {
        EnterBattle();
        double rest = SomeTime();
        PlayUntil(
            [&] {
                if (chance() % 6 == 0 && IsAt("MainGame2")) Act();
                return (rest -= frame) < 0;
            },
            "fight");
    }

    /// Logs in again, and fails when the server knows another player than the game.
    void CompareWithServer() {
        const Facts here = ClientTrace::Now();
        Cut();
        PlayUntil([] { return !IsAt("Home"); }, "lose the connection");
        PlayUntil([this] { return IsAtHome(); }, "come home again");
        ExpectSame("The server knows another player", here, ClientTrace::Now());
        CloseQuestions();
    }

    /// What there is at home, by name, which must not grow.
    static Facts Things() {
        // The music has faded in.
        host::Application::Current().PlayFor(5);
        std::map<std::string, int> counts;
        for (const auto* const one :
             Service<host::Scenes>().FindComponents<host::Component>(true)) {
            ++counts[one->Type().name];
        }
        const auto& clock = Service<host::Clock>();
        Facts things{{"music", Service<host::Sounds>().Music()},
                     {"speed", Format("{0}", clock.TimeScale())},
                     {"fixed step", Format("{0}", clock.FixedDelta())}};
        for (const auto& [type, count] : counts) things[type] = std::to_string(count);
        return things;
    }

private:
    enum class Ending { Result, GiveUp, Cut };
    static constexpr double frame = 1.0 / 30;

    static bool IsAt(std::string_view scene) {
        const auto& scenes = SceneManager::Instance();
        return !scenes.IsLoading() && scenes.getCurrentSceneName() == scene;
    }

    bool IsAtHome() const { return IsAt("Home") && !isCutOff; }

    Ending DrawEnding() {
        const auto drawn = chance() % 10;
        return drawn == 0 ? Ending::Cut : drawn <= 2 ? Ending::GiveUp : Ending::Result;
    }

    /// Until the player has had enough of a battle.
    double SomeTime() { return std::uniform_real_distribution(5.0, 90.0)(chance); }

    /// The game's time runs faster than ours, but the server answers in ours.
    template <class Condition>
    void PlayUntil(const Condition& condition, const std::string& what) {
        constexpr int frames = 30 * 60 * 15;
        for (int i = 0; i < frames; ++i) {
            if (condition()) return;
            host::Application::Current().Frame(frame);
            const auto* const game = IsAt("MainGame2") ? MainGameMgr::InstanceIfAny() : nullptr;
            if (!game || game->GetBattle().IsGameEnd()) {
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
        }
        std::string seen = Format("{0}, speed {1}", SceneManager::Instance().getCurrentSceneName(),
                                  Service<host::Clock>().TimeScale());
        for (const HUD* const hud : Service<host::Scenes>().FindComponents<HUD>()) {
            seen += ", " + hud->GetNode().Name();
            for (const auto* const text : hud->GetNode().GetAllBelow<host::Text>()) {
                seen += " \"" + text->GetText() + "\"";
            }
        }
        throw std::runtime_error("The player could not " + what + ". Seen: " + seen);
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
        PlayUntil(
            [] {
                const auto* const title =
                    dynamic_cast<GameStartScene*>(SceneManager::Instance().getScene());
                return title && title->CurrentStatus() == GameStartScene::Status::Finish;
            },
            "see the title");
        host::Finger().Tap("UIHolder/GameStartUILayer/Content/BtnStartGame");
        const std::string field = "CreateProfileHUD/Bg/Content/txtPlayerName/InputField";
        PlayUntil([&] { return TapIfThere(field); }, "enter a name");
        Service<host::Input>().Type("Mochi");
        host::Application::Current().PlayFor(0.5);
        host::Finger().Tap("CreateProfileHUD/Bg/BtnConfirm");
        PlayUntil([] { return IsAt("Home"); }, "come home");
    }

    static bool TapIfThere(std::string_view path) {
        if (!Service<host::Scenes>().FindPath(path)) return false;
        host::Finger().Tap(path);
        return true;
    }
    /// What greets the player, who gives an unfinished battle up.
    void CloseQuestions() {
        host::Application::Current().PlayFor(1);
        PlayUntil(
            [] {
                const HUD* const hud = Service<host::Scenes>().FindComponent<HUD>();
                if (!hud) return !IsWaitingForServer();
                const std::string popup = hud->GetNode().Name() + "/Bg/";
                for (const char* button : {"BtnCloseHUD", "Buttons/BtnConfirm", "Buttons/BtnNo"}) {
                    if (TapIfThere(popup + button)) break;
                }
                host::Application::Current().PlayFor(1);
                return false;
            },
            "close the popups");
    }
    void EnterBattle() {
        CloseQuestions();
        constexpr int32_t firstLevel = 101;
        Service<ServerLink>().send(
            C2SEnterDungeonRequest::Build(firstLevel, {}, Me().Teams().LastSelectedTeam()));
        PlayUntil([] { return IsAt("MainGame2"); }, "enter the battle");
    }

    /// One thing that a player may do in a battle.
    void Act() {
        if (TapIfThere(std::string("TroviHUD/Bg/Buttons/") + (isLeaving ? "BtnYes" : "BtnNo"))) {
            return;
        }
        if (Service<host::Scenes>().FindPath("BattleSettingHUD")) {
            return host::Finger().Tap(isLeaving           ? "BattleSettingHUD/bg/BtnExit"
                                      : chance() % 2 == 0 ? "BattleSettingHUD/bg/BtnBack"
                                                          : "BattleSettingHUD/bg/BtnExit");
        }
        const std::string hud = "MainGame2/BattleHUD/";
        const auto drawn = chance() % 100;
        if (isLeaving || drawn < 3) {
            TapIfThere(hud + "SettingGroup/btnSetting");
        } else if (drawn < 5) {
            TapIfThere(hud + "RightBottom/tgAuto");
        } else if (drawn < 8) {
            TapIfThere(hud + "RightBottom/tgSpeedUp");
        } else if (drawn < 9) {
            Service<host::Input>().Type(host::Key::Back);
        } else if (drawn < 10) {
            constexpr Vector2 screens[] = {{704, 1254}, {540, 960}, {1080, 2400}, {1536, 2048}};
            Service<host::Screen>().Resize(screens[chance() % std::size(screens)]);
            host::Application::Current().Frame();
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
        const auto share = [this] { return std::uniform_real_distribution<float>()(chance); };
        host::Finger().Tap(Vector2(Service<host::Screen>().Size()) * Vector2(share(), share()));
    }

    /// While balls are chosen, since the camera shows every rival's face then.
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
            throw std::runtime_error("An enemy was touched, but is not the target.");
        }
    }

    /// In the time in which the battle takes commands.
    void TapBall() {
        const MainGameMgr& game = MainGameMgr::Instance();
        if (!game.input.IsCountDownStart() && !game.qte.IsCountDownStart()) return;
        const host::Node* const tray =
            Service<host::Scenes>().FindPath("MainGame2/BattleHUD/BallPanel/Container");
        if (!tray) throw std::runtime_error("There is no place for balls.");
        const auto* const rect = host::RectTransform::Of(tray);
        std::vector<const UIBattleBallCell*> seen;
        for (const auto* const cell : tray->GetAllBelow<UIBattleBallCell>()) {
            // Tapped ones lie there too, until they fall again.
            if (!cell->GetNode().IsActive()) continue;
            const Vector2 middle(cell->GetNode().transform.WorldPosition());
            if (rect->GetRect().Contains(rect->FromScreen(middle))) {
                seen.push_back(cell);
            }
        }
        if (seen.empty()) throw std::runtime_error("There is no ball to tap.");
        const auto* const cell = seen[chance() % seen.size()];
        const int32_t uid = cell->BallUID();
        const Vector2 before(cell->GetNode().transform.WorldPosition());
        // It would be the second half of a double click on what lay there.
        if (!host::EventSystem::Current().MayTapAt(before)) return;
        // Some players use both thumbs.
        host::Finger finger(chance() % 2 + 1);
        finger.Press(before);
        const Vector2 after(cell->GetNode().transform.WorldPosition());
        finger.Release();
        // Nobody is sure to hit what falls fast.
        constexpr float mostMovement = 20;
        if (!cell->IsFever() && glm::distance(before, after) < mostMovement &&
            game.GetBattle().ballPoolManager.GetCurrentBall(uid)) {
            throw std::runtime_error("A ball was tapped, but is still there.");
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
    /// From a cut until the next login, also while the game has not noticed it.
    bool isCutOff = false;
    const Subscription logins = Service<ProfileManager>().OnSignedIn.Subscribe(
        [this](Player&, const NetProfile&) { isCutOff = false; });
    const Subscription patience = KeepPatience(host::Application::Current());
};

/// Keeps the log to itself unless something fails.
class LogOfFailure {
public:
    ~LogOfFailure() {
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

/// One player, from the first start of the game until it is closed.
void PlayEvening(int battles, uint32_t seed) {
    const host::Application application;
    host::StartInterface();
    Service<host::Screen>().Resize({704, 1254});
    RegisterComponents();
    practice::SeedChance(seed);
    Hands hands(seed);
    // Only homes that were reached in the same way hold the same things.
    Facts afterBattle, afterLogin;
    const auto compare = [](Facts& first) {
        const Facts now = Hands::Things();
        // The first battle brings what stays for all others.
        if (first.empty()) first = now;
        ExpectSame("Something stayed behind", first, now);
    };
    for (int i = 0; i < battles; ++i) {
        const LogOfFailure log;
        if (hands.Fight()) compare(afterBattle);
        hands.CompareWithServer();
        compare(afterLogin);
        log.ExpectNoErrors();
    }
    hands.FightForAWhile();
}

void Run(int battles, uint32_t seed) {
    constexpr int perEvening = 5;
    for (; battles > 0; battles -= perEvening) {
        std::cout << "Player " << seed << std::endl;
        PlayEvening(std::min(battles, perEvening), seed++);
    }
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    int battles = 100;
    uint32_t seed = 1;
    ruvo::CommandLine line("battle_hands",
                           "Logs in at a practice server of its own, enters dungeons and taps by "
                           "chance: balls, enemies,\n"
                           "pause, auto, speed, and all the questions that follow. Now and then "
                           "the player gives up, or\n"
                           "the connection breaks. Every few battles a new player begins, after "
                           "the game was closed in\n"
                           "the middle of one. Run it in the project's folder.");
    line.add_option("BATTLES", battles, "how many (100)")->check(ruvo::CommandLine::Count());
    line.add_option("SEED", seed, "which battles (1)");
    line.footer(
        "It answers 0 when all battles came to an end, no tap on a ball or an enemy was lost, "
        "nothing\n"
        "stayed behind, no error was logged, and the server knows the same player as the game;\n"
        "otherwise 1.");
    return line.Run(count, arguments, [&] { ruvo::Run(battles, seed); });
}
