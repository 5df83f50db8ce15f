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
#include "creatures/model/BattleCharacters.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/Formulas.h"
#include "host/device/SecretStore.h"
#include "host/time/Clock.h"
#include "practice-server/PracticeServer.h"
#include "social/invasion/GameAggressionLayer.h"
#include "social/lobby/GameInvitationLayer.h"
#include "tests/screens/PracticeGame.h"
#include "tests/ui/Game.h"
#include "ui/popups/SharedPopups.h"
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

constexpr int32_t allRounds = 99;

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
        if (place == 0) framesPerTouch = 1;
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
            if (isEnough() || !Battle(rounds)) return;
        }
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
            return !Service<ProfileManager>()
                        .Me()
                        .Ruvos()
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
    /// The name in the list of rivals.
    std::string opponent = "???";

private:
    void TestBody() override {}

    void GoToBattle() {
        PlayUntil([&] {
            if (chance() % 4 == 0) Meet();
            return IsAt("MainGame2");
        });
    }
    /// Fights until the end, or leaves after so many rounds and says so with false.
    bool Battle(int32_t rounds) {
        Outcome& outcome = report.outcomes.at(std::size_t(report.count));
        outcome.time = Service<host::Clock>().RealTime();
        const bool willCut = manners == Manners::Moody && chance() % 10 == 0;
        bool isLeaving = false;
        PlayUntil([&] {
            if (IsAt("Home")) return true;
            if (!NetworkHelper::Instance().isConnected()) outcome.isCut = true;
            if (const auto* const game = MainGameMgr::InstanceIfAny()) {
                const ruvo::Battle& battle = game->GetBattle();
                isLeaving = battle.currentRound > rounds;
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
        report.coins = Service<ProfileManager>().Me().Money();
        ++report.count;
        return !isLeaving;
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
            const Player& me = Service<ProfileManager>().Me();
            const RuvoList team =
                Def::ToRuvos(me.Ruvos(), me.Teams().GetSelectedTeam()->GetMembers());
            if (Def::IsAnyKidnappedRuvo(team)) mood = 3;
            if (mood == 3) TapIfThere(popup + "TeamSelect/TeamIdx/btnNext");
            if (mood > 3) TapIfThere(popup + "TeamSelect/btnFight");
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

    using Accounts = std::array<practice::Account, 2>;
    using Play = std::function<void(Device&, int place)>;

    /// Each player does something, and neither may fail.
    void Let(const Play& play, const std::function<void(Accounts&)>& prepare = {},
             Manners manners = Manners::Polite, unsigned seconds = 300) {
        std::array<pid_t, 2> devices{};
        for (int place = 0; place < 2; ++place) {
            devices[place] = fork();
            if (devices[place] != 0) continue;
            // Also when the test itself is gone.
            alarm(seconds);
            Live(play, place, manners);
        }
        // The devices part before the server's thread begins.
        const host::Application app;
        LoadGameData();
        practice::Accounts stored(folder);
        Accounts accounts{stored.Create(Table::device, "Ada"), stored.Create(Table::device, "Bob")};
        std::ranges::for_each(accounts, HasFinishedTutorials);
        if (prepare) prepare(accounts);
        for (std::size_t i = 0; i < 2; ++i) {
            stored.Save(accounts[i]);
            accounts[i].Id().copy(table->reports[i].account, sizeof(Report::account) - 1);
        }
        const practice::PracticeServer server({.folder = folder});
        table->port = server.Port();
        for (const pid_t device : devices) {
            int status = 1;
            waitpid(device, &status, 0);
            EXPECT_EQ(status, 0);
        }
    }
    /// Each player stays for so many rounds.
    void Fight(std::array<int32_t, 2> rounds) {
        Let([&](Device& device, int place) { device.Fight(1, rounds.at(std::size_t(place))); });
    }

    [[noreturn]] void Live(const Play& play, int place, Manners manners) const {
        while (table->port == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        int status = 0;
        try {
            Device device(*table, place, manners);
            play(device, place);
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

TEST_F(Duel, BothSeeTheSameBattleAndComeHome) {
    Fight({allRounds, allRounds});
    const auto& [ada, bob] = table->reports;
    EXPECT_EQ(ada.Last().own, bob.Last().rivals);
    EXPECT_EQ(bob.Last().own, ada.Last().rivals);
    EXPECT_NE(ada.Last().own, ada.Last().rivals);
    EXPECT_EQ(ada.coins, ada.CoinsDue());
    EXPECT_EQ(bob.coins, bob.CoinsDue());
}

TEST_F(Duel, AFriendIsInvitedAndComes) {
    Let(
        [](Device& device, int place) {
            device.opponent = "Bob";
            if (place == 1) device.screen.clear();
            device.Fight(1, allRounds);
        },
        [](Accounts& accounts) {
            for (std::size_t i = 0; i < 2; ++i) {
                accounts[i].relationships[accounts[1 - i].Id()] = practice::Account::isFriend;
            }
        });
    const auto& [ada, bob] = table->reports;
    EXPECT_EQ(ada.Last().own, bob.Last().rivals);
    EXPECT_EQ(bob.Last().own, ada.Last().rivals);
}

TEST_F(Duel, AnInvaderTakesACreatureAndItsOwnerFreesIt) {
    Let(
        [](Device& device, int place) {
            if (place == 0) return device.Invade();
            device.FreeCaptive("Ada");
        },
        [](Accounts& accounts) {
            // Who wins is certain: Ada beats Bob's first team, and the others beat hers.
            std::ranges::for_each(accounts, HasPlayedForWeeks);
            auto& [ada, bob] = accounts;
            for (auto& ruvo : *ada.profile.ruvos) ruvo->exp = 9000;
            for (auto& ruvo : *bob.profile.ruvos) ruvo->exp = 900'000;
            for (const auto& uid : *bob.profile.teams->front().uids) bob.FindRuvo(*uid)->exp = 0;
            // And so is the capture.
            Json tables = ParseJson(*host::ReadFile("assets/bundles/staticdata/data.json~"), "");
            tables["pvpKidnapRate"] = {Json::object(), {{"rate", 1}}};
            Service<StaticDataContainer>().Replace(tables);
        });
    constexpr std::array<int32_t, 3> fallen{};
    for (const Report& report : table->reports) EXPECT_EQ(report.Last().rivals, fallen);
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
    const int32_t duels = asked ? std::atoi(asked) : 3;
    Let([&](Device& device, int) { device.Fight(duels, allRounds); },
        [](Accounts& accounts) { std::ranges::for_each(accounts, HasPlayedForWeeks); },
        Manners::Moody, 300 * static_cast<unsigned>(duels));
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
