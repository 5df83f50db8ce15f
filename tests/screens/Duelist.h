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

/// The result of a duel, as calculated by one of the two devices.
struct DuelResult {
    /// When the duel started, in seconds since the device started.
    double time = 0;
    std::array<int32_t, 3> ownHp{}, rivalHp{};
    /// True if the connection was lost. Each player then finished the duel alone.
    bool wasDisconnected = false;
};

/// The state that a simulated device shares with the test process.
struct DeviceReport {
    /// Seconds since the device started. Keeps the clocks of the two devices synchronised.
    std::atomic<double> time = 0;
    std::atomic<bool> isOver = false;
    std::atomic<int32_t> count = 0;
    std::array<DuelResult, 256> results;
    int64_t initialCoins = 0, coins = 0;
    char accountId[32] = {};

    const DuelResult& LastResult() const { return results.at(std::size_t(count) - 1); }
    /// Returns the coins that the player should have now, including the reward for a victory.
    int64_t GetExpectedCoins() const {
        constexpr std::array<int32_t, 3> noHp{};
        return LastResult().ownHp != noHp && LastResult().rivalHp == noHp ? initialCoins + 100
                                                                          : initialCoins;
    }
};

constexpr int32_t unlimitedRounds = 99;

struct SharedDuelState {
    static constexpr const char* deviceId = "device";
    std::atomic<uint16_t> port = 0;
    DeviceReport reports[2];

    /// Allocates the state in memory that is shared with all processes forked later.
    static SharedDuelState& Allocate() {
        void* const memory = mmap(nullptr, sizeof(SharedDuelState), PROT_READ | PROT_WRITE,
                                  MAP_SHARED | MAP_ANONYMOUS, -1, 0);
        return *new (memory) SharedDuelState;
    }
    static void Remove(SharedDuelState& shared) { munmap(&shared, sizeof(SharedDuelState)); }
};

/// How a simulated player behaves. `Erratic` players sometimes decline, hesitate or disconnect.
enum class Behaviour { Cooperative, Erratic };

/// A simulated player who looks for duels. Its game clock is synchronised with the rival's.
class Duelist {
public:
    Duelist(host::Application& app, SharedDuelState& shared, int deviceIndex, Behaviour behaviour)
        : app(app),
          report(shared.reports[deviceIndex]),
          rival(shared.reports[1 - deviceIndex]),
          behaviour(behaviour),
          random(deviceIndex + 1) {
        if (deviceIndex == 0) framesPerTouch = 1;
        clockSync = app.Subscribe(host::FramePhase::Input, [this] { WaitForRival(); });
    }

    void LogIn(uint16_t port) {
        MainApplication::Instance().GetNode().Add<MainGameControl>();
        // `StartGame` also enables automatic reconnection.
        MainApplication::Instance().useLocalData = true;
        MainApplication::Instance().StartGame();
        RunUntil([] { return IsInScene("MainGameStart"); });
        // The game uses this ID to sign in when it reconnects.
        Service<host::SecretStore>().Set("device-id", SharedDuelState::deviceId);
        auto& network = NetworkHelper::Instance();
        network.ConnectSocket("127.0.0.1", port);
        RunUntil([&] { return network.isConnected(); });
        network.send(
            C2SLoginAccount::Build(Def::Platform, SharedDuelState::deviceId, report.accountId, ""));
        RunUntil([] { return IsInScene("Home"); });
        report.initialCoins = Me().Money();
    }

    /// Fights `duelCount` duels. Stops early if one of them exceeds `maxRounds` rounds.
    void FightDuels(int32_t duelCount, int32_t maxRounds) {
        // A player who was disconnected at the start of a battle is one duel behind, and still
        // needs a rival.
        const auto isFinished = [&] {
            return report.count >= duelCount && (rival.count >= duelCount || rival.isOver);
        };
        while (!isFinished()) {
            RunUntil([&] {
                if (random() % 4 == 0) StepTowardsBattle();
                return IsInScene("MainGame2") || isFinished();
            });
            if (isFinished() || !Battle(maxRounds)) return;
        }
    }

    /// Looks for a rival until the game shows `message`. If `isAway` is true, this player leaves
    /// the lobby by minimising the game; otherwise the rival is away.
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

    /// Invades another player's base.
    void Invade() {
        screen = "GameAggressionLayer";
        EnterBattle();
        Battle(unlimitedRounds);
    }

    /// Waits until one of the player's creatures is captured, then fights the captor until the
    /// creature is free.
    void RescueCaptive(const std::string& captorName) {
        const auto hasCaptives = [] {
            return !Me().Ruvos()
                        .GetAllRuvo([](const Ruvo& ruvo) {
                            return ruvo.Status() == RuvoStatus::kKidnapped;
                        })
                        .empty();
        };
        RunUntil(hasCaptives);
        opponentName = captorName;
        framesPerTouch = 1;
        while (hasCaptives()) {
            EnterBattle();
            Battle(unlimitedRounds);
        }
    }

    /// The screen on which to look for rivals. If empty, the player waits for invitations.
    std::string screen = "GameInvitationLayer";
    /// The average number of frames between taps. Different values keep duels short, because the
    /// faster player wins.
    unsigned framesPerTouch = 4;
    /// Whether to minimise the game between the team selection and the end of the second round.
    bool shouldMinimise = false;
    /// The name of the rival to select from the list.
    std::string opponentName = "???";

private:
    void EnterBattle() {
        RunUntil([&] {
            if (random() % 4 == 0) StepTowardsBattle();
            return IsInScene("MainGame2");
        });
    }
    /// Fights until the battle ends. Returns false if the player left because it exceeded the
    /// maximum number of rounds.
    bool Battle(int32_t maxRounds) {
        DuelResult& result = report.results.at(std::size_t(report.count));
        result.time = report.time;
        const bool willDisconnect = behaviour == Behaviour::Erratic && random() % 10 == 0;
        bool isLeaving = false;
        RunUntil([&] {
            if (IsInScene("Home")) return true;
            if (!NetworkHelper::Instance().isConnected()) result.wasDisconnected = true;
            if (const auto* const game = MainGameMgr::TryGetInstance()) {
                const ruvo::Battle& battle = game->GetBattle();
                isLeaving = battle.currentRound > maxRounds;
                SetMinimised(shouldMinimise && battle.currentRound <= 2 && game->IsRunning());
                if (willDisconnect && !result.wasDisconnected && battle.currentRound > 2) {
                    Disconnect();
                }
                result.ownHp = GetHitPoints(battle.selfTeam);
                result.rivalHp = GetHitPoints(battle.enemyTeam);
            }
            if (random() % framesPerTouch == 0) TapRandomPoint();
            return isLeaving;
        });
        report.coins = Me().Money();
        ++report.count;
        return !isLeaving;
    }

    /// Minimises or restores the game, and notifies it only if the state changes.
    void SetMinimised(bool value) {
        if (std::exchange(isMinimised, value) != value) app.SetPaused(value);
    }

    static bool IsInScene(std::string_view scene) {
        const auto& scenes = SceneManager::Instance();
        return !scenes.IsLoading() && scenes.getCurrentSceneName() == scene;
    }
    static std::array<int32_t, 3> GetHitPoints(const ZeqCharacterControlManager& team) {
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
        const double deadline = Service<host::Clock>().RealTime() + 1200;
        while (!condition()) {
            if (Service<host::Clock>().RealTime() > deadline)
                throw std::runtime_error("Timed out at " + DescribeScreen());
            app.AdvanceFrame(0.1);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    static std::string DescribeScreen() {
        std::string description = SceneManager::Instance().getCurrentSceneName();
        for (const HUD* const hud : Service<host::Scenes>().FindComponents<HUD>()) {
            description += ", " + hud->GetNode().Name();
            for (const auto* const text : hud->GetNode().GetAllInChildren<host::Text>()) {
                if (text->GetNode().IsActiveInHierarchy())
                    description += " \"" + text->GetText() + '"';
            }
        }
        return description;
    }
    static bool TryTap(const std::string& path) {
        const host::Node* const node = Service<host::Scenes>().FindNodeByPath(path);
        if (node) host::Finger().Tap(*node);
        return node != nullptr;
    }
    /// Performs the next action on the way from the home screen to a battle, such as selecting a
    /// team. Erratic players may decline or disconnect instead.
    void StepTowardsBattle() {
        // The game returns home and reconnects automatically.
        if (!IsInScene("Home") || !NetworkHelper::Instance().isConnected()) return;
        auto choice = behaviour == Behaviour::Erratic ? random() % 20 : 10;
        const std::string messageButtons = "TroviHUD/Bg/Buttons/",
                          teamPopup = "PVPTeamSelectHUD/Bg/";
        // Chosen at random, since either popup may be on top.
        const std::string invitationButtons = "RealtimeInviteHUD/Bg/Buttons/";
        if (random() % 2 == 0 && TryTap(invitationButtons + (choice < 4 ? "BtnNo" : "BtnYes")))
            return;
        if (TryTap(messageButtons + "BtnConfirm")) return;
        if (TryTap("ZeroLpHUD/Bg/Buttons/BtnRight")) return;
        if (TryTap(messageButtons + (choice < 4 ? "BtnNo" : "BtnYes"))) return;
        if (Service<host::Scenes>().FindNodeByPath(teamPopup + "Searching")) {
            if (choice == 0) TryTap(teamPopup + "BtnCloseHUD");
        } else if (Service<host::Scenes>().FindNodeByPath(teamPopup + "TeamSelect")) {
            // Exceeds the time limit for choosing a team.
            if (choice == 1) app.RunFor(25);
            if (choice == 2) Disconnect();
            const Player& me = Me();
            const RuvoList team =
                Def::ToRuvos(me.Ruvos(), me.Teams().GetSelectedTeam()->GetMembers());
            if (Def::IsAnyKidnappedRuvo(team)) choice = 3;
            if (choice == 3) TryTap(teamPopup + "TeamSelect/TeamIdx/btnNext");
            if (choice > 3) TryTap(teamPopup + "TeamSelect/btnFight");
            if (shouldMinimise) SetMinimised(true);
        } else if (const HUD* const openPopup = Service<host::Scenes>().FindComponent<HUD>()) {
            TryTap(openPopup->GetNode().Name() + "/Bg/BtnCloseHUD");
        } else if (const auto* const rival =
                       Service<host::Scenes>().FindComponent<GameAggressionRivalView>()) {
            host::Finger().Tap(rival->GetNode());
        } else if (Service<host::Scenes>().FindComponent<GameInvitationLayer>()) {
            for (const auto* const row :
                 Service<host::Scenes>().FindComponents<PVPBattlePairGridViewItem>()) {
                const host::Node& name = *row->GetNode().Find("PlayerName/UIText");
                if (name.Get<host::Text>()->GetText() != opponentName) continue;
                return host::Finger().Tap(*row->GetNode().Find("btn"));
            }
        } else if (!screen.empty()) {
            OpenScreen(screen);
        }
    }
    static void Disconnect() { NetworkHelper::Instance().Disconnect(false); }
    /// Taps a random point in the lower part of the screen, which contains the balls and later the
    /// result.
    void TapRandomPoint() {
        // The game runs faster than the server, so it may ask whether to keep waiting. Declining
        // would end the duel.
        if (TryTap("TroviHUD/Bg/Buttons/BtnYes")) return;
        const auto randomFraction = [this] {
            return std::uniform_real_distribution<float>()(random);
        };
        host::Finger().Tap({randomFraction() * 704, randomFraction() * 500});
    }

    host::Application& app;
    DeviceReport &report, &rival;
    const double start = Service<host::Clock>().RealTime();
    const Behaviour behaviour;
    std::mt19937 random;
    bool isMinimised = false;
    Subscription clockSync;
    const Subscription slowdown = SlowDownWhileWaiting(app);
};

/// Forks a process that simulates another player's device. It starts playing once `shared.port` is
/// set. Call this before creating an `Application`, which starts threads.
inline pid_t ForkDevice(SharedDuelState& shared, int deviceIndex,
                        const std::function<void(Duelist&)>& play,
                        Behaviour behaviour = Behaviour::Cooperative, unsigned seconds = 300) {
    const pid_t parent = getpid(), child = fork();
    if (child != 0) return child;
    // Kills this process if the test ends first.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    if (getppid() != parent) _exit(1);
    while (shared.port == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    alarm(seconds);
    int status = 0;
    const Log::Capture log;
    try {
        struct Game : GameWithData {
            void TestBody() override {}
            using GameWithData::app;
        } game;
        Duelist player(game.app, shared, deviceIndex, behaviour);
        player.LogIn(shared.port);
        play(player);
    } catch (const std::exception& error) {
        std::cerr << "Device " << deviceIndex << ": " << error.what() << std::endl;
        status = 1;
    }
    shared.reports[deviceIndex].isOver = true;
    _exit(status);
}

}  // namespace ruvo
