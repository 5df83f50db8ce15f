#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <iostream>
#include <random>
#include <span>
#include <thread>

#include "battle/rules/flow/MainGameMgr.h"
#include "connection/NetworkHelper.h"
#include "connection/answers/MainGameControl.h"
#include "definitions/Formulas.h"
#include "host/device/SecretStore.h"
#include "host/time/Clock.h"
#include "practice-server/PracticeServer.h"
#include "social/lobby/GameInvitationLayer.h"
#include "tests/screens/PracticeGame.h"
#include "tests/ui/Game.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/AccountRequests.h"

// Two players with a finger each fight in the whole game. Their devices are two processes.
namespace ruvo {
namespace {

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
    int64_t coins = 0;
    char account[32] = {};

    const Outcome& Last() const { return outcomes.at(std::size_t(count) - 1); }
    /// How many there must be, since a victory brings some.
    int64_t CoinsDue() const {
        constexpr std::array<int32_t, 3> fallen{};
        return Last().own != fallen && Last().rivals == fallen ? 5100 : 5000;
    }
};

struct Table {
    static constexpr const char* device = "device";
    std::atomic<uint16_t> port = 0;
    Report reports[2];
};

/// Which things may come between two players.
enum class Manners { Polite, Moody };

class Device : GameWithData {
public:
    Device(Table& table, int place, Manners manners)
        : report(table.reports[place]),
          rival(table.reports[1 - place]),
          manners(manners),
          chance(place + 1) {
        turns = app.During(host::FramePhase::Input, [this] { WaitForRival(); });
        MainApplication::Instance().GetNode().Add<MainGameControl>();
        // From here on the game comes back by itself when the line is lost.
        MainApplication::Instance().useLocalData = true;
        MainApplication::Instance().StartGame();
        PlayUntil([] { return IsAt("MainGameStart"); });
        // So the game finds back when the line was lost.
        Service<host::SecretStore>().Set("device-id", Table::device);
        auto& network = NetworkHelper::Instance();
        network.ConnectSocket("127.0.0.1", table.port);
        PlayUntil([&] { return network.isConnected(); });
        network.send(C2SLoginAccount::Build(Def::Platform, Table::device, report.account, ""));
        PlayUntil([] { return IsAt("Home"); });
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
            if (isEnough()) return;
            Outcome& outcome = report.outcomes.at(std::size_t(report.count));
            outcome.time = Service<host::Clock>().RealTime();
            const bool willCut = manners == Manners::Moody && chance() % 10 == 0;
            bool isLeaving = false;
            PlayUntil([&] {
                if (IsAt("Home")) return true;
                if (!NetworkHelper::Instance().isConnected()) outcome.isCut = true;
                if (const auto* const game = MainGameMgr::InstanceIfAny()) {
                    const Battle& battle = game->GetBattle();
                    isLeaving = battle.currentRound > rounds;
                    if (willCut && !outcome.isCut && battle.currentRound > 2) {
                        Cut();
                    }
                    outcome.own = HitPoints(battle.selfTeam);
                    outcome.rivals = HitPoints(battle.enemyTeam);
                }
                // Ada is quicker, so that it does not take long.
                if (chance() % (&report < &rival ? 1 : 4) == 0) Touch();
                return isLeaving;
            });
            report.coins = Service<ProfileManager>().Me().Money();
            ++report.count;
            if (isLeaving) return;
        }
    }

private:
    void TestBody() override {}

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
        report.time = Service<host::Clock>().RealTime();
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
        const auto mood = manners == Manners::Moody ? chance() % 20 : 10;
        const std::string question = "TroviHUD/Bg/Buttons/", popup = "PVPTeamSelectHUD/Bg/";
        if (TapIfThere(question + "BtnConfirm")) return;
        if (TapIfThere("ZeroLpHUD/Bg/Buttons/BtnRight")) return;
        if (TapIfThere(question + (mood < 4 ? "BtnNo" : "BtnYes"))) return;
        if (Service<host::Scenes>().FindPath(popup + "Searching")) {
            if (mood == 0) TapIfThere(popup + "BtnCloseHUD");
        } else if (Service<host::Scenes>().FindPath(popup + "TeamSelect")) {
            // Who thinks too long is thrown out.
            if (mood == 1) app.PlayFor(25);
            if (mood == 2) Cut();
            if (mood == 3) TapIfThere(popup + "TeamSelect/TeamIdx/btnNext");
            if (mood > 3) TapIfThere(popup + "TeamSelect/btnFight");
        } else if (const HUD* const news = Service<host::Scenes>().FindComponent<HUD>()) {
            TapIfThere(news->GetNode().Name() + "/Bg/BtnCloseHUD");
        } else if (Service<host::Scenes>().FindComponent<GameInvitationLayer>()) {
            // Others in the list keep captives.
            for (const auto* const row :
                 Service<host::Scenes>().FindComponents<PVPBattlePairGridViewItem>()) {
                const host::Node& name = *row->GetNode().Find("PlayerName/UIText");
                if (name.Get<host::Text>()->GetText() != "???") continue;
                return host::Finger().Tap(*row->GetNode().Find("btn"));
            }
        } else {
            OpenScreen("GameInvitationLayer");
        }
    }
    static void Cut() { NetworkHelper::Instance().Disconnect(false); }
    /// Where the balls are, and in the end the result.
    void Touch() {
        const auto anywhere = [this] { return std::uniform_real_distribution<float>()(chance); };
        host::Finger().Tap({anywhere() * 704, anywhere() * 500});
    }

    Report &report, &rival;
    const Manners manners;
    std::mt19937 chance;
    Subscription turns;
};

struct Duel : testing::Test {
    Duel() {
        void* const memory =
            mmap(nullptr, sizeof(Table), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
        table = new (memory) Table;
    }
    ~Duel() override {
        munmap(table, sizeof(Table));
        std::filesystem::remove_all(folder);
    }

    /// Each player stays for so many rounds. Nobody may fail.
    void Fight(std::array<int32_t, 2> rounds, int32_t duels = 1,
               Manners manners = Manners::Polite) {
        std::array<pid_t, 2> devices{};
        for (int place = 0; place < 2; ++place) {
            devices[place] = fork();
            if (devices[place] == 0) Live(place, duels, rounds[place], manners);
        }
        // The devices part before the server's thread begins.
        const host::Application app;
        LoadGameData();
        for (Report& report : table->reports) {
            practice::Accounts accounts(folder);
            practice::Account& account = accounts.Create(Table::device, "Ada");
            if (manners == Manners::Moody) HasPlayedForWeeks(account);
            accounts.Save(account);
            account.Id().copy(report.account, sizeof(report.account) - 1);
        }
        const practice::PracticeServer server({.folder = folder});
        table->port = server.Port();
        for (const pid_t device : devices) {
            int status = 1;
            waitpid(device, &status, 0);
            EXPECT_EQ(status, 0);
        }
    }

    [[noreturn]] void Live(int place, int32_t duels, int32_t rounds, Manners manners) const {
        // Also when the test itself is gone.
        alarm(300 * static_cast<unsigned>(duels));
        while (table->port == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        int status = 0;
        try {
            Device(*table, place, manners).Fight(duels, rounds);
        } catch (const std::exception& problem) {
            std::cerr << "Device " << place << ": " << problem.what() << std::endl;
            status = 1;
        }
        table->reports[place].isOver = true;
        _exit(status);
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("duel-" + practice::RandomId(8));
    Table* table;
};

constexpr int32_t allRounds = 99;

TEST_F(Duel, BothSeeTheSameBattleAndComeHome) {
    Fight({allRounds, allRounds});
    const auto& [ada, bob] = table->reports;
    EXPECT_EQ(ada.Last().own, bob.Last().rivals);
    EXPECT_EQ(bob.Last().own, ada.Last().rivals);
    EXPECT_NE(ada.Last().own, ada.Last().rivals);
    EXPECT_EQ(ada.coins, ada.CoinsDue());
    EXPECT_EQ(bob.coins, bob.CoinsDue());
}

TEST_F(Duel, WhoIsLeftAloneFightsOnAndComesHome) {
    Fight({allRounds, 1});
    const Report& ada = table->reports[0];
    EXPECT_NE(ada.Last().own, ada.Last().rivals);
    EXPECT_EQ(ada.coins, ada.CoinsDue());
}

/// Some refuse, think too long or lose the line. DUELS tells how many battles there are.
TEST_F(Duel, NobodyIsTrappedBetweenBattles) {
    const char* const asked = std::getenv("DUELS");
    Fight({allRounds, allRounds}, asked ? std::atoi(asked) : 3, Manners::Moody);
    const auto& [ada, bob] = table->reports;
    const auto outcomes = [](const Report& report) {
        return std::span(report.outcomes).first(std::size_t(report.count));
    };
    for (const Outcome& one : outcomes(ada)) {
        // Whoever was cut off before the first round has seen no battle.
        const auto other = std::ranges::find_if(outcomes(bob), [&](const Outcome& outcome) {
            return std::abs(outcome.time - one.time) < 10;
        });
        if (other == outcomes(bob).end() || one.isCut || other->isCut) continue;
        EXPECT_EQ(one.own, other->rivals) << "at " << one.time;
        EXPECT_EQ(other->own, one.rivals) << "at " << one.time;
    }
}

}  // namespace
}  // namespace ruvo
