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

/// How a duel has ended on one of the devices.
struct Outcome {
    /// When it began.
    double time = 0;
    std::array<int32_t, 3> own{}, rivals{};
    /// The line was cut, so that both fought on alone.
    bool isCut = false;
};

/// What a device tells the test.
struct Report {
    /// Its clock, so that neither device runs ahead of the other.
    std::atomic<double> time = 0;
    std::atomic<bool> isOver = false;
    std::atomic<int32_t> count = 0;
    std::array<Outcome, 256> outcomes;
    int64_t purse = 0, coins = 0;
    char account[32] = {};

    const Outcome& Last() const { return outcomes.at(std::size_t(count) - 1); }
    /// How many there must be, since a victory brings some.
    int64_t CoinsDue() const {
        constexpr std::array<int32_t, 3> fallen{};
        return Last().own != fallen && Last().rivals == fallen ? purse + 100 : purse;
    }
};

constexpr int32_t allRounds = 99;

struct Table {
    static constexpr const char* device = "device";
    std::atomic<uint16_t> port = 0;
    Report reports[2];

    /// Both devices see the same one.
    static Table& Make() {
        void* const memory =
            mmap(nullptr, sizeof(Table), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
        return *new (memory) Table;
    }
    static void Remove(Table& table) { munmap(&table, sizeof(Table)); }
};

/// Which things may come between two players.
enum class Manners { Polite, Moody };

/// Plays a player who looks for duels. The two keep the same time from here on.
class Duelist {
public:
    Duelist(host::Application& app, Table& table, int place, Manners manners)
        : app(app),
          report(table.reports[place]),
          rival(table.reports[1 - place]),
          manners(manners),
          chance(place + 1) {
        if (place == 0) framesPerTouch = 1;
        turns = app.During(host::FramePhase::Input, [this] { WaitForRival(); });
    }

    void LogIn(uint16_t port) {
        MainApplication::Instance().GetNode().Add<MainGameControl>();
        // From here on the game comes back by itself when the line is lost.
        MainApplication::Instance().useLocalData = true;
        MainApplication::Instance().StartGame();
        PlayUntil([] { return IsAt("MainGameStart"); });
        // So the game finds back when the line was lost.
        Service<host::SecretStore>().Set("device-id", Table::device);
        auto& network = NetworkHelper::Instance();
        network.ConnectSocket("127.0.0.1", port);
        PlayUntil([&] { return network.isConnected(); });
        network.send(C2SLoginAccount::Build(Def::Platform, Table::device, report.account, ""));
        PlayUntil([] { return IsAt("Home"); });
        report.purse = Me().Money();
    }

    /// Looks for a rival and fights, so many times. Who leaves after some rounds does not come
    /// back.
    void Fight(int32_t duels, int32_t rounds) {
        // Who was cut off at the start of a battle is one behind, and needs a rival.
        const auto isEnough = [&] {
            return report.count >= duels && (rival.count >= duels || rival.isOver);
        };
        while (!isEnough()) {
            PlayUntil([&] {
                if (chance() % 4 == 0) Meet();
                return IsAt("MainGame2") || isEnough();
            });
            if (isEnough() || !Battle(rounds)) return;
        }
    }

    /// Finds a rival, but is away from the lobby on or, else, waits for one who is. Plays until the
    /// game says this about it.
    void MeetInVain(bool isAway, const std::string& message) {
        PlayUntil([&] {
            if (Seen().find(message) != std::string::npos) return true;
            const bool isInLobby = Service<LobbyController>().IsInLobby();
            if (isAway && isInLobby) {
                SetMinimised(true);
            } else if (chance() % 4 == 0) {
                Meet();
            }
            return false;
        });
    }

    /// Attacks somebody from the map.
    void Invade() {
        screen = "GameAggressionLayer";
        GoToBattle();
        Battle(allRounds);
    }

    /// Waits until one of the player's creatures is captured, and fights until it is free.
    void FreeCaptive(const std::string& captor) {
        const auto hasLost = [] {
            return !Me().Ruvos()
                        .GetAllRuvo([](const Ruvo& ruvo) {
                            return ruvo.Status() == RuvoStatus::kKidnapped;
                        })
                        .empty();
        };
        PlayUntil(hasLost);
        opponent = captor;
        framesPerTouch = 1;
        while (hasLost()) {
            GoToBattle();
            Battle(allRounds);
        }
    }

    /// The screen on which the player looks for a rival; none for who waits to be asked.
    std::string screen = "GameInvitationLayer";
    /// The quicker player wins, so that it does not take long.
    unsigned framesPerTouch = 4;
    /// Minimises the game from the choice of a team to the end of the second round.
    bool minimises = false;
    /// The name in the list of rivals.
    std::string opponent = "???";

private:
    void GoToBattle() {
        PlayUntil([&] {
            if (chance() % 4 == 0) Meet();
            return IsAt("MainGame2");
        });
    }
    /// Fights until the end, or leaves after so many rounds and says so with false.
    bool Battle(int32_t rounds) {
        Outcome& outcome = report.outcomes.at(std::size_t(report.count));
        outcome.time = report.time;
        const bool willCut = manners == Manners::Moody && chance() % 10 == 0;
        bool isLeaving = false;
        PlayUntil([&] {
            if (IsAt("Home")) return true;
            if (!NetworkHelper::Instance().isConnected()) outcome.isCut = true;
            if (const auto* const game = MainGameMgr::InstanceIfAny()) {
                const ruvo::Battle& battle = game->GetBattle();
                isLeaving = battle.currentRound > rounds;
                SetMinimised(minimises && battle.currentRound <= 2 && game->IsRunning());
                if (willCut && !outcome.isCut && battle.currentRound > 2) {
                    Cut();
                }
                outcome.own = HitPoints(battle.selfTeam);
                outcome.rivals = HitPoints(battle.enemyTeam);
            }
            // Ada is quicker, so that it does not take long.
            if (chance() % framesPerTouch == 0) Touch();
            return isLeaving;
        });
        report.coins = Me().Money();
        ++report.count;
        return !isLeaving;
    }

    /// The game hears of each change once, as from a desktop.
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
    void PlayUntil(const Condition& condition) {
        const double end = Service<host::Clock>().RealTime() + 1200;
        while (!condition()) {
            if (Service<host::Clock>().RealTime() > end)
                throw std::runtime_error("It hangs at " + Seen());
            app.Frame(0.1);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    static std::string Seen() {
        std::string seen = SceneManager::Instance().getCurrentSceneName();
        for (const HUD* const hud : Service<host::Scenes>().FindComponents<HUD>()) {
            seen += ", " + hud->GetNode().Name();
            for (const auto* const text : hud->GetNode().GetAllBelow<host::Text>()) {
                if (text->GetNode().IsActiveInHierarchy()) seen += " \"" + text->GetText() + '"';
            }
        }
        return seen;
    }
    static bool TapIfThere(const std::string& path) {
        const host::Node* const found = Service<host::Scenes>().FindPath(path);
        if (found) host::Finger().Tap(*found);
        return found != nullptr;
    }
    /// One step from home into a battle, as the player's manners allow.
    void Meet() {
        // The game finds its way back.
        if (!IsAt("Home") || !NetworkHelper::Instance().isConnected()) return;
        auto mood = manners == Manners::Moody ? chance() % 20 : 10;
        const std::string question = "TroviHUD/Bg/Buttons/", popup = "PVPTeamSelectHUD/Bg/";
        // Either popup may lie in front of the other.
        const std::string call = "RealtimeInviteHUD/Bg/Buttons/";
        if (chance() % 2 == 0 && TapIfThere(call + (mood < 4 ? "BtnNo" : "BtnYes"))) return;
        if (TapIfThere(question + "BtnConfirm")) return;
        if (TapIfThere("ZeroLpHUD/Bg/Buttons/BtnRight")) return;
        if (TapIfThere(question + (mood < 4 ? "BtnNo" : "BtnYes"))) return;
        if (Service<host::Scenes>().FindPath(popup + "Searching")) {
            if (mood == 0) TapIfThere(popup + "BtnCloseHUD");
        } else if (Service<host::Scenes>().FindPath(popup + "TeamSelect")) {
            // Who thinks too long is thrown out.
            if (mood == 1) app.PlayFor(25);
            if (mood == 2) Cut();
            const Player& me = Me();
            const RuvoList team =
                Def::ToRuvos(me.Ruvos(), me.Teams().GetSelectedTeam()->GetMembers());
            if (Def::IsAnyKidnappedRuvo(team)) mood = 3;
            if (mood == 3) TapIfThere(popup + "TeamSelect/TeamIdx/btnNext");
            if (mood > 3) TapIfThere(popup + "TeamSelect/btnFight");
            if (minimises) SetMinimised(true);
        } else if (const HUD* const news = Service<host::Scenes>().FindComponent<HUD>()) {
            TapIfThere(news->GetNode().Name() + "/Bg/BtnCloseHUD");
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
    static void Cut() { NetworkHelper::Instance().Disconnect(false); }
    /// Where the balls are, and in the end the result.
    void Touch() {
        // The server takes its own time, which is long for a quick game. Who no longer waits is
        // out.
        if (TapIfThere("TroviHUD/Bg/Buttons/BtnYes")) return;
        const auto anywhere = [this] { return std::uniform_real_distribution<float>()(chance); };
        host::Finger().Tap({anywhere() * 704, anywhere() * 500});
    }

    host::Application& app;
    Report &report, &rival;
    const double start = Service<host::Clock>().RealTime();
    const Manners manners;
    std::mt19937 chance;
    bool isMinimised = false;
    Subscription turns;
    const Subscription patience = KeepPatience(app);
};

/// A device of its own for a player: another process, which begins to play once the table has a
/// port. Begin it before the test's own application, and so its threads.
inline pid_t BeginDevice(Table& table, int place, const std::function<void(Duelist&)>& play,
                         Manners manners = Manners::Polite, unsigned seconds = 300) {
    const pid_t test = getpid(), device = fork();
    if (device != 0) return device;
    // Also when the test itself is gone.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    if (getppid() != test) _exit(1);
    while (table.port == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    alarm(seconds);
    int status = 0;
    const Log::Capture log;
    try {
        struct Game : GameWithData {
            void TestBody() override {}
            using GameWithData::app;
        } game;
        Duelist player(game.app, table, place, manners);
        player.LogIn(table.port);
        play(player);
    } catch (const std::exception& problem) {
        std::cerr << "Device " << place << ": " << problem.what() << std::endl;
        status = 1;
    }
    table.reports[place].isOver = true;
    _exit(status);
}

}  // namespace ruvo
