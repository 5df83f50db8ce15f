#include <algorithm>
#include <span>

#include "base/Json.h"
#include "definitions/Formulas.h"
#include "host/device/Files.h"
#include "practice-server/PracticeServer.h"
#include "tests/screens/Duelist.h"
#include "tests/screens/PracticeGame.h"

// Two players with a finger each fight in the whole game. Their devices are two processes.
namespace ruvo {
namespace {

struct Duel : testing::Test {
    ~Duel() override {
        Table::Remove(table);
        std::filesystem::remove_all(folder);
    }

    using Accounts = std::array<practice::Account, 2>;
    using Play = std::function<void(Duelist&, int place)>;

    /// Each player does something, and neither may fail.
    void Let(const Play& play, const std::function<void(Accounts&)>& prepare = {},
             Manners manners = Manners::Polite, unsigned seconds = 300) {
        std::array<pid_t, 2> devices{};
        for (int place = 0; place < 2; ++place) {
            devices[place] = BeginDevice(
                table, place, [&](Duelist& player) { play(player, place); }, manners, seconds);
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
            accounts[i].Id().copy(table.reports[i].account, sizeof(Report::account) - 1);
        }
        const practice::PracticeServer server({.folder = folder});
        table.port = server.Port();
        for (const pid_t device : devices) {
            int status = 1;
            waitpid(device, &status, 0);
            EXPECT_EQ(status, 0);
        }
    }
    /// Each player stays for so many rounds.
    void Fight(std::array<int32_t, 2> rounds) {
        Let([&](Duelist& player, int place) { player.Fight(1, rounds.at(std::size_t(place))); });
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("duel-" + practice::RandomId(8));
    Table& table = Table::Make();
};

TEST_F(Duel, BothSeeTheSameBattleAndComeHome) {
    Fight({allRounds, allRounds});
    const auto& [ada, bob] = table.reports;
    EXPECT_EQ(ada.Last().own, bob.Last().rivals);
    EXPECT_EQ(bob.Last().own, ada.Last().rivals);
    EXPECT_NE(ada.Last().own, ada.Last().rivals);
    EXPECT_EQ(ada.coins, ada.CoinsDue());
    EXPECT_EQ(bob.coins, bob.CoinsDue());
}

TEST_F(Duel, AFriendIsInvitedAndComes) {
    Let(
        [](Duelist& player, int place) {
            player.opponent = "Bob";
            if (place == 1) player.screen.clear();
            player.minimises = place == 1;
            player.Fight(1, allRounds);
        },
        [](Accounts& accounts) {
            for (std::size_t i = 0; i < 2; ++i) {
                accounts[i].relationships[accounts[1 - i].Id()] = practice::Account::isFriend;
            }
        });
    const auto& [ada, bob] = table.reports;
    EXPECT_EQ(ada.Last().own, bob.Last().rivals);
    EXPECT_EQ(bob.Last().own, ada.Last().rivals);
}

TEST_F(Duel, AnInvaderTakesACreatureAndItsOwnerFreesIt) {
    Let(
        [](Duelist& player, int place) {
            if (place == 0) return player.Invade();
            player.FreeCaptive("Ada");
        },
        [](Accounts& accounts) {
            // Who wins is certain: Ada beats Bob's first team, and the others beat hers.
            std::ranges::for_each(accounts, HasPlayedForWeeks);
            auto& [ada, bob] = accounts;
            for (auto& ruvo : *ada.profile.ruvos) ruvo->exp = 1500;
            for (auto& ruvo : *bob.profile.ruvos) ruvo->exp = 900'000;
            for (const auto& uid : *bob.profile.teams->front().uids) bob.FindRuvo(*uid)->exp = 0;
            // And so is the capture.
            Json tables = ParseJson(*host::ReadFile("assets/bundles/staticdata/data.json~"), "");
            tables["pvpKidnapRate"] = {Json::object(), {{"rate", 1}}};
            Service<StaticDataContainer>().Replace(tables);
        });
    constexpr std::array<int32_t, 3> fallen{};
    for (const Report& report : table.reports) EXPECT_EQ(report.Last().rivals, fallen);
}

TEST_F(Duel, WhoIsLeftAloneFightsOnAndComesHome) {
    Fight({allRounds, 1});
    const Report& ada = table.reports[0];
    EXPECT_NE(ada.Last().own, ada.Last().rivals);
    EXPECT_EQ(ada.coins, ada.CoinsDue());
}

TEST_F(Duel, NobodyWaitsForGoodForARivalWhoIsAway) {
    Let([](Duelist& player, int place) {
        const bool isAway = place == 1;
        player.MeetInVain(isAway, LanguageMgr::getText(isAway ? "pvp/realtime/timeout/desc"
                                                              : "battle/pvp/rivalDC/disc"));
    });
}

/// Some refuse, think too long or lose the line. DUELS tells how many battles there are.
TEST_F(Duel, NobodyIsTrappedBetweenBattles) {
    const char* const asked = std::getenv("DUELS");
    const int32_t duels = asked ? std::atoi(asked) : 3;
    Let([&](Duelist& player, int) { player.Fight(duels, allRounds); },
        [](Accounts& accounts) { std::ranges::for_each(accounts, HasPlayedForWeeks); },
        Manners::Moody, 300 * static_cast<unsigned>(duels));
    const auto& [ada, bob] = table.reports;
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
