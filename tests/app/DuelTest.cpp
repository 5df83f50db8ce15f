#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <iostream>
#include <random>
#include <thread>

#include "battle/rules/flow/MainGameMgr.h"
#include "connection/NetworkHelper.h"
#include "connection/answers/MainGameControl.h"
#include "definitions/Formulas.h"
#include "host/time/Clock.h"
#include "practice-server/PracticeServer.h"
#include "tests/ui/Game.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/AccountRequests.h"

// Two players with a finger each fight in the whole game. Their devices are two processes.
namespace ruvo {
namespace {

/// What a device tells the test.
struct Report {
    /// Its clock, so that neither device runs ahead of the other.
    std::atomic<double> time = 0;
    std::atomic<bool> isOver = false;
    std::array<int32_t, 3> own{}, rivals{};
    int64_t coins = 0;

    /// How many there must be, since a victory brings some.
    int64_t CoinsDue() const {
        constexpr std::array<int32_t, 3> fallen{};
        return own != fallen && rivals == fallen ? 5100 : 5000;
    }
};

struct Table {
    std::atomic<uint16_t> port = 0;
    Report reports[2];
};

class Device : GameWithData {
public:
    Device(Table& table, int place)
        : report(table.reports[place]), rival(table.reports[1 - place]), chance(place + 1) {
        turns = app.During(host::FramePhase::Input, [this] { WaitForRival(); });
        MainApplication::Instance().GetNode().Add<MainGameControl>();
        auto& network = NetworkHelper::Instance();
        network.ConnectSocket("127.0.0.1", table.port);
        PlayUntil([&] { return network.isConnected(); });
        const std::string name = place == 0 ? "Ada" : "Bob";
        network.send(C2SCreateAccount::Build(name, name, 1, Def::Platform, ""));
        PlayUntil([] { return IsAt("Home"); });
        app.PlayFor(0.5);
        host::Finger().Tap("GameNewsHUD/Bg/BtnCloseHUD");
    }

    /// Plays on until the player is home again, or leaves after some rounds.
    void Fight(int32_t rounds) {
        host::Finger().Tap("UIHolder/HomeDefaultLayer/BtnDuel");
        PlayUntil([] { return IsAt("MainGame2"); });
        PlayUntil([&] {
            if (const auto* const game = MainGameMgr::InstanceIfAny()) {
                const Battle& battle = game->GetBattle();
                if (battle.currentRound > rounds) return true;
                report.own = HitPoints(battle.selfTeam);
                report.rivals = HitPoints(battle.enemyTeam);
            }
            // Ada is quicker, so that it does not take long.
            if (chance() % (&report < &rival ? 1 : 4) == 0) Touch();
            return IsAt("Home");
        });
        report.coins = Service<ProfileManager>().Me().Money();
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
            if (Service<host::Clock>().RealTime() > end) throw std::runtime_error("It hangs.");
            app.Frame(0.1);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    /// Where the balls are, and in the end the result.
    void Touch() {
        const auto anywhere = [this] { return std::uniform_real_distribution<float>()(chance); };
        host::Finger().Tap({anywhere() * 704, anywhere() * 500});
    }

    Report &report, &rival;
    std::mt19937 chance;
    Subscription turns;
};

struct Duel : testing::Test {
    void SetUp() override {
#ifndef RUVO_DEVELOPER
        GTEST_SKIP() << "Only developers have the button for it.";
#endif
    }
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
    void Fight(std::array<int32_t, 2> rounds) {
        std::array<pid_t, 2> devices{};
        for (int place = 0; place < 2; ++place) {
            devices[place] = fork();
            if (devices[place] == 0) Live(place, rounds[place]);
        }
        // The devices part before the server's thread begins.
        const host::Application app;
        LoadGameData();
        const practice::PracticeServer server({.folder = folder});
        table->port = server.Port();
        for (const pid_t device : devices) {
            int status = 1;
            waitpid(device, &status, 0);
            EXPECT_EQ(status, 0);
        }
    }

    [[noreturn]] void Live(int place, int32_t rounds) const {
        // Also when the test itself is gone.
        alarm(300);
        while (table->port == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        int status = 0;
        try {
            Device(*table, place).Fight(rounds);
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
    EXPECT_EQ(ada.own, bob.rivals);
    EXPECT_EQ(bob.own, ada.rivals);
    EXPECT_NE(ada.own, ada.rivals);
    EXPECT_EQ(ada.coins, ada.CoinsDue());
    EXPECT_EQ(bob.coins, bob.CoinsDue());
}

TEST_F(Duel, WhoIsLeftAloneFightsOnAndComesHome) {
    Fight({allRounds, 1});
    const Report& ada = table->reports[0];
    EXPECT_NE(ada.own, ada.rivals);
    EXPECT_EQ(ada.coins, ada.CoinsDue());
}

}  // namespace
}  // namespace ruvo
