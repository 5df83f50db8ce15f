#include "definitions/Formulas.h"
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

    /// Each player stays for so many rounds. Nobody may fail.
    void Fight(std::array<int32_t, 2> rounds, int32_t duels = 1,
               Manners manners = Manners::Polite) {
        std::array<pid_t, 2> devices{};
        for (int place = 0; place < 2; ++place) {
            devices[place] = BeginDevice(table, place, duels, rounds[place], manners);
        }
        // The devices part before the server's thread begins.
        const host::Application app;
        LoadGameData();
        for (Report& report : table.reports) {
            practice::Accounts accounts(folder);
            practice::Account& account = accounts.Create(Table::device, "Ada");
            HasLearned(account);
            if (manners == Manners::Moody) HasPlayedForWeeks(account);
            accounts.Save(account);
            account.Id().copy(report.account, sizeof(report.account) - 1);
        }
        const practice::PracticeServer server({.folder = folder});
        table.port = server.Port();
        for (const pid_t device : devices) {
            int status = 1;
            waitpid(device, &status, 0);
            EXPECT_EQ(status, 0);
        }
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("duel-" + practice::RandomId(8));
    Table& table = Table::Make();
};

constexpr int32_t allRounds = 99;

TEST_F(Duel, BothSeeTheSameBattleAndComeHome) {
    Fight({allRounds, allRounds});
    const auto& [ada, bob] = table.reports;
    EXPECT_EQ(ada.Last().own, bob.Last().rivals);
    EXPECT_EQ(bob.Last().own, ada.Last().rivals);
    EXPECT_NE(ada.Last().own, ada.Last().rivals);
    EXPECT_EQ(ada.coins, ada.CoinsDue());
    EXPECT_EQ(bob.coins, bob.CoinsDue());
}

TEST_F(Duel, WhoIsLeftAloneFightsOnAndComesHome) {
    Fight({allRounds, 1});
    const Report& ada = table.reports[0];
    EXPECT_NE(ada.Last().own, ada.Last().rivals);
    EXPECT_EQ(ada.coins, ada.CoinsDue());
}

/// Some refuse, think too long or lose the line. DUELS tells how many battles there are.
TEST_F(Duel, NobodyIsTrappedBetweenBattles) {
    const char* const asked = std::getenv("DUELS");
    if (!asked) GTEST_SKIP() << "An evening of duels takes minutes: DUELS=40";
    const int32_t duels = std::atoi(asked);
    Fight({allRounds, allRounds}, duels, Manners::Moody);
    const auto& [ada, bob] = table.reports;
    ASSERT_EQ(ada.count, bob.count);
    for (std::size_t i = 0; i < std::size_t(ada.count); ++i) {
        const Outcome &one = ada.outcomes[i], &other = bob.outcomes[i];
        if (one.isCut || other.isCut) continue;
        EXPECT_EQ(one.own, other.rivals) << "duel " << i;
        EXPECT_EQ(other.own, one.rivals) << "duel " << i;
    }
}

}  // namespace
}  // namespace ruvo
