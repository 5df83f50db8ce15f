#pragma once

#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <atomic>
#include <csignal>
#include <functional>
#include <iostream>
#include <random>
#include <thread>

#include "base/Log.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "connection/NetworkHelper.h"
#include "connection/answers/MainGameControl.h"
#include "creatures/model/BattleCharacters.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/Formulas.h"
#include "host/device/SecretStore.h"
#include "host/time/Clock.h"
#include "player/model/ProfileManager.h"
#include "social/invasion/GameAggressionLayer.h"
#include "social/lobby/GameInvitationLayer.h"
#include "social/model/LobbyController.h"
#include "tests/screens/Patience.h"
#include "tests/ui/Game.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/AccountRequests.h"

namespace ruvo {

/// The result of a duel, as seen on one of the devices.
struct Outcome {
    /// The start time, as measured by `Report::time`.
    double time = 0;
    std::array<int32_t, 3> ownHp{}, rivalHp{};
    /// True if the connection was lost and both players fought on alone.
    bool wasDisconnected = false;
};

/// The data that a device shares with the test.
struct Report {
    /// The device's clock in seconds, which keeps the two devices in step.
    std::atomic<double> time = 0;
    std::atomic<bool> isOver = false;
    std::atomic<int32_t> count = 0;
    std::array<Outcome, 256> outcomes;
    int64_t initialCoins = 0, coins = 0;
    char account[32] = {};

    const Outcome& LastOutcome() const { return outcomes.at(std::size_t(count) - 1); }
    /// Returns the expected number of coins, including the reward for a victory.
    int64_t ExpectedCoins() const {
        constexpr std::array<int32_t, 3> fallen{};
        return LastOutcome().ownHp != fallen && LastOutcome().rivalHp == fallen ? initialCoins + 100
                                                                                : initialCoins;
    }
};

constexpr int32_t unlimitedRounds = 99;

struct SharedDuelState {
    static constexpr const char* device = "device";
    std::atomic<uint16_t> port = 0;
    Report reports[2];

    /// Allocates the state in memory that is shared with all processes forked later.
    static SharedDuelState& Make() {
        void* const memory = mmap(nullptr, sizeof(SharedDuelState), PROT_READ | PROT_WRITE,
                                  MAP_SHARED | MAP_ANONYMOUS, -1, 0);
        return *new (memory) SharedDuelState;
    }
    static void Remove(SharedDuelState& shared) { munmap(&shared, sizeof(SharedDuelState)); }
};

/// `Erratic` players sometimes decline, hesitate or disconnect.
enum class Behaviour { Cooperative, Erratic };

/// A simulated player who looks for duels. Its clock stays in step with the rival's.
class Duelist {
public:
    Duelist(host::Application& app, SharedDuelState& shared, int place, Behaviour behaviour)
        : app(app),
          report(shared.reports[place]),
          rival(shared.reports[1 - place]),
          behaviour(behaviour),
          random(place + 1) {
        if (place == 0) framesPerTouch = 1;
        clockSync = app.Subscribe(host::FramePhase::Input, [this] { WaitForRival(); });
    }

    void LogIn(uint16_t port) {
        MainApplication::Instance().GetNode().Add<MainGameControl>();
        // `StartGame` also enables automatic reconnection.
        MainApplication::Instance().useLocalData = true;
        MainApplication::Instance().StartGame();
        RunUntil([] { return IsAt("MainGameStart"); });
        // The game uses this ID to sign in when it reconnects.
        Service<host::SecretStore>().Set("device-id", SharedDuelState::device);
        auto& network = NetworkHelper::Instance();
        network.ConnectSocket("127.0.0.1", port);
        RunUntil([&] { return network.isConnected(); });
        network.send(
            C2SLoginAccount::Build(Def::Platform, SharedDuelState::device, report.account, ""));
        RunUntil([] { return IsAt("Home"); });
        report.initialCoins = Me().Money();
    }

    /// Fights `duels` duels, but quits for good as soon as one of them exceeds `rounds` rounds.
    void Fight(int32_t duels, int32_t rounds) {
        // A player who was disconnected at the start of a battle is one duel behind, and still
        // needs a rival.
        const auto isEnough = [&] {
            return report.count >= duels && (rival.count >= duels || rival.isOver);
        };
        while (!isEnough()) {
            RunUntil([&] {
                if (random() % 4 == 0) StepTowardsBattle();
                return IsAt("MainGame2") || isEnough();
            });
            if (isEnough() || !Battle(rounds)) return;
        }
    }

    /// Looks for a rival while one of the two players is away from the lobby: this one if `isAway`,
    /// otherwise the rival. Returns once the game shows `message`.
    void FailMatchmaking(bool isAway, const std::string& message) {
        RunUntil([&] {
            if (DescribeScreen().find(message) != std::string::npos) return true;
            const bool isInLobby = Service<LobbyController>().IsInLobby();
            if (isAway && isInLobby) {
                SetMinimised(true);
            } else if (random() % 4 == 0) {
                StepTowardsBattle();
            }
            return false;
        });
    }

    /// Attacks a player on the map.
    void Invade() {
        screen = "GameAggressionLayer";
        GoToBattle();
        Battle(unlimitedRounds);
    }

    /// Waits until one of the player's creatures is captured, then fights `captor` until it is
    /// free.
    void FreeCaptive(const std::string& captor) {
        const auto hasLost = [] {
            return !Me().Ruvos()
                        .GetAllRuvo([](const Ruvo& ruvo) {
                            return ruvo.Status() == RuvoStatus::kKidnapped;
                        })
                        .empty();
        };
        RunUntil(hasLost);
        opponent = captor;
        framesPerTouch = 1;
        while (hasLost()) {
            GoToBattle();
            Battle(unlimitedRounds);
        }
    }

    /// The screen on which the player looks for rivals. If empty, the player waits for invitations.
    std::string screen = "GameInvitationLayer";
    /// The average number of frames between taps. The faster player wins, which keeps duels short.
    unsigned framesPerTouch = 4;
    /// Whether to minimise the game from the team selection to the end of the second round.
    bool shouldMinimise = false;
    /// The name of the rival to choose from the list.
    std::string opponent = "???";

private:
    void GoToBattle() {
        RunUntil([&] {
            if (random() % 4 == 0) StepTowardsBattle();
            return IsAt("MainGame2");
        });
    }
    /// Fights until the battle ends. Returns false if the player left after `rounds` rounds.
    bool Battle(int32_t rounds) {
        Outcome& outcome = report.outcomes.at(std::size_t(report.count));
        outcome.time = report.time;
        const bool willDisconnect = behaviour == Behaviour::Erratic && random() % 10 == 0;
        bool isLeaving = false;
        RunUntil([&] {
            if (IsAt("Home")) return true;
            if (!NetworkHelper::Instance().isConnected()) outcome.wasDisconnected = true;
            if (const auto* const game = MainGameMgr::TryGetInstance()) {
                const ruvo::Battle& battle = game->GetBattle();
                isLeaving = battle.currentRound > rounds;
                SetMinimised(shouldMinimise && battle.currentRound <= 2 && game->IsRunning());
                if (willDisconnect && !outcome.wasDisconnected && battle.currentRound > 2) {
                    Disconnect();
                }
                outcome.ownHp = HitPoints(battle.selfTeam);
                outcome.rivalHp = HitPoints(battle.enemyTeam);
            }
            if (random() % framesPerTouch == 0) TapRandomPoint();
            return isLeaving;
        });
        report.coins = Me().Money();
        ++report.count;
        return !isLeaving;
    }

    /// Notifies the game once per change, as a desktop does.
    void SetMinimised(bool value) {
        if (std::exchange(isMinimised, value) != value) app.SetPaused(value);
    }

    static bool IsAt(std::string_view scene) {
        const auto& scenes = SceneManager::Instance();
        return !scenes.IsLoading() && scenes.getCurrentSceneName() == scene;
    }
    static std::array<int32_t, 3> HitPoints(const ZeqCharacterControlManager& team) {
        std::array<int32_t, 3> points{};
        std::ranges::transform(team.AllCharacters(), points.begin(), [](const auto* character) {
            return static_cast<int32_t>(character->HP());
        });
        return points;
    }

    void WaitForRival() const {
        report.time = Service<host::Clock>().RealTime() - start;
        while (report.time > rival.time + 0.2 && !rival.isOver) {
            std::this_thread::sleep_for(std::chrono::microseconds(100));
        }
    }
    template <class Condition>
    void RunUntil(const Condition& condition) {
        const double end = Service<host::Clock>().RealTime() + 1200;
        while (!condition()) {
            if (Service<host::Clock>().RealTime() > end)
                throw std::runtime_error("Timed out at " + DescribeScreen());
            app.AdvanceFrame(0.1);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    static std::string DescribeScreen() {
        std::string seen = SceneManager::Instance().getCurrentSceneName();
        for (const HUD* const hud : Service<host::Scenes>().FindComponents<HUD>()) {
            seen += ", " + hud->GetNode().Name();
            for (const auto* const text : hud->GetNode().GetAllInChildren<host::Text>()) {
                if (text->GetNode().IsActiveInHierarchy()) seen += " \"" + text->GetText() + '"';
            }
        }
        return seen;
    }
    static bool TryTap(const std::string& path) {
        const host::Node* const found = Service<host::Scenes>().FindNodeByPath(path);
        if (found) host::Finger().Tap(*found);
        return found != nullptr;
    }
    /// Takes a step from home towards a battle. Erratic players may decline or disconnect instead.
    void StepTowardsBattle() {
        // The game returns home and reconnects automatically.
        if (!IsAt("Home") || !NetworkHelper::Instance().isConnected()) return;
        auto mood = behaviour == Behaviour::Erratic ? random() % 20 : 10;
        const std::string question = "TroviHUD/Bg/Buttons/", popup = "PVPTeamSelectHUD/Bg/";
        // Picked at random, since either popup may be in front of the other.
        const std::string call = "RealtimeInviteHUD/Bg/Buttons/";
        if (random() % 2 == 0 && TryTap(call + (mood < 4 ? "BtnNo" : "BtnYes"))) return;
        if (TryTap(question + "BtnConfirm")) return;
        if (TryTap("ZeroLpHUD/Bg/Buttons/BtnRight")) return;
        if (TryTap(question + (mood < 4 ? "BtnNo" : "BtnYes"))) return;
        if (Service<host::Scenes>().FindNodeByPath(popup + "Searching")) {
            if (mood == 0) TryTap(popup + "BtnCloseHUD");
        } else if (Service<host::Scenes>().FindNodeByPath(popup + "TeamSelect")) {
            // Exceeds the time limit.
            if (mood == 1) app.RunFor(25);
            if (mood == 2) Disconnect();
            const Player& me = Me();
            const RuvoList team =
                Def::ToRuvos(me.Ruvos(), me.Teams().GetSelectedTeam()->GetMembers());
            if (Def::IsAnyKidnappedRuvo(team)) mood = 3;
            if (mood == 3) TryTap(popup + "TeamSelect/TeamIdx/btnNext");
            if (mood > 3) TryTap(popup + "TeamSelect/btnFight");
            if (shouldMinimise) SetMinimised(true);
        } else if (const HUD* const news = Service<host::Scenes>().FindComponent<HUD>()) {
            TryTap(news->GetNode().Name() + "/Bg/BtnCloseHUD");
        } else if (const auto* const rival =
                       Service<host::Scenes>().FindComponent<GameAggressionRivalView>()) {
            host::Finger().Tap(rival->GetNode());
        } else if (Service<host::Scenes>().FindComponent<GameInvitationLayer>()) {
            for (const auto* const row :
                 Service<host::Scenes>().FindComponents<PVPBattlePairGridViewItem>()) {
                const host::Node& name = *row->GetNode().Find("PlayerName/UIText");
                if (name.Get<host::Text>()->GetText() != opponent) continue;
                return host::Finger().Tap(*row->GetNode().Find("btn"));
            }
        } else if (!screen.empty()) {
            OpenScreen(screen);
        }
    }
    static void Disconnect() { NetworkHelper::Instance().Disconnect(false); }
    /// Taps a random point in the area of the balls, which later shows the result.
    void TapRandomPoint() {
        // The game runs faster than the server, so it may ask whether to keep waiting. Declining
        // would end the duel.
        if (TryTap("TroviHUD/Bg/Buttons/BtnYes")) return;
        const auto anywhere = [this] { return std::uniform_real_distribution<float>()(random); };
        host::Finger().Tap({anywhere() * 704, anywhere() * 500});
    }

    host::Application& app;
    Report &report, &rival;
    const double start = Service<host::Clock>().RealTime();
    const Behaviour behaviour;
    std::mt19937 random;
    bool isMinimised = false;
    Subscription clockSync;
    const Subscription slowdown = SlowDownWhileWaiting(app);
};

/// Forks a process that acts as another player's device and starts playing once `shared.port` is
/// set. Must be called before the test creates an application, since that starts threads.
inline pid_t ForkDevice(SharedDuelState& shared, int place,
                        const std::function<void(Duelist&)>& play,
                        Behaviour behaviour = Behaviour::Cooperative, unsigned seconds = 300) {
    const pid_t test = getpid(), device = fork();
    if (device != 0) return device;
    // Kills this process if the test ends first.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    if (getppid() != test) _exit(1);
    while (shared.port == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    alarm(seconds);
    int status = 0;
    const Log::Capture log;
    try {
        struct Game : GameWithData {
            void TestBody() override {}
            using GameWithData::app;
        } game;
        Duelist player(game.app, shared, place, behaviour);
        player.LogIn(shared.port);
        play(player);
    } catch (const std::exception& problem) {
        std::cerr << "Device " << place << ": " << problem.what() << std::endl;
        status = 1;
    }
    shared.reports[place].isOver = true;
    _exit(status);
}

}  // namespace ruvo
