#include <algorithm>
#include <span>

#include "base/Json.h"
#include "definitions/Formulas.h"
#include "host/device/Files.h"
#include "practice-server/PracticeServer.h"
#include "tests/screens/Duelist.h"
#include "tests/screens/PracticeGame.h"

// Runs duels between two simulated players in the complete game, each in a separate process.
namespace ruvo {
namespace {

struct Duel : testing::Test {
    ~Duel() override {
        SharedDuelState::Remove(sharedState);
        std::filesystem::remove_all(folder);
    }

    using Accounts = std::array<practice::Account, 2>;
    using Play = std::function<void(Duelist&, int place)>;

    /// Runs `play` in a separate process for each player. Fails if either process fails.
    void RunPlayers(const Play& play, const std::function<void(Accounts&)>& prepare = {},
                    Behaviour behaviour = Behaviour::Cooperative, unsigned seconds = 300) {
        std::array<pid_t, 2> devices{};
        for (int playerIndex = 0; playerIndex < 2; ++playerIndex) {
            devices[playerIndex] = ForkDevice(
                sharedState, playerIndex, [&](Duelist& player) { play(player, playerIndex); },
                behaviour, seconds);
        }
        // Created after forking, since it starts threads.
        const host::Application app;
        LoadGameData();
        practice::Accounts stored(folder);
        Accounts accounts{stored.Create(SharedDuelState::deviceId, "Ada"),
                          stored.Create(SharedDuelState::deviceId, "Bob")};
        std::ranges::for_each(accounts, FinishTutorials);
        if (prepare) prepare(accounts);
        for (std::size_t i = 0; i < 2; ++i) {
            stored.Save(accounts[i]);
            accounts[i].Id().copy(sharedState.reports[i].accountId,
                                  sizeof(DeviceReport::accountId) - 1);
        }
        const practice::PracticeServer server({.folder = folder});
        sharedState.port = server.Port();
        for (const pid_t device : devices) {
            int status = 1;
            waitpid(device, &status, 0);
            EXPECT_EQ(status, 0);
        }
    }
    /// Fights a duel. Each player leaves after the given number of rounds.
    void Fight(std::array<int32_t, 2> rounds) {
        RunPlayers([&](Duelist& player, int playerIndex) {
            player.FightDuels(1, rounds.at(std::size_t(playerIndex)));
        });
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("duel-" + practice::GenerateSecureId(8));
    SharedDuelState& sharedState = SharedDuelState::Allocate();
};

TEST_F(Duel, BothPlayersSeeSameBattle) {
    Fight({unlimitedRounds, unlimitedRounds});
    const auto& [ada, bob] = sharedState.reports;
    EXPECT_EQ(ada.LastResult().ownHp, bob.LastResult().rivalHp);
    EXPECT_EQ(bob.LastResult().ownHp, ada.LastResult().rivalHp);
    EXPECT_NE(ada.LastResult().ownHp, ada.LastResult().rivalHp);
    EXPECT_EQ(ada.coins, ada.GetExpectedCoins());
    EXPECT_EQ(bob.coins, bob.GetExpectedCoins());
}

TEST_F(Duel, InvitedFriendCanJoin) {
    RunPlayers(
        [](Duelist& player, int playerIndex) {
            player.opponentName = "Bob";
            if (playerIndex == 1) player.screen.clear();
            player.shouldMinimise = playerIndex == 1;
            player.FightDuels(1, unlimitedRounds);
        },
        [](Accounts& accounts) {
            for (std::size_t i = 0; i < 2; ++i) {
                accounts[i].relationships[accounts[1 - i].Id()] = practice::Account::friends;
            }
        });
    const auto& [ada, bob] = sharedState.reports;
    EXPECT_EQ(ada.LastResult().ownHp, bob.LastResult().rivalHp);
    EXPECT_EQ(bob.LastResult().ownHp, ada.LastResult().rivalHp);
}

TEST_F(Duel, InvaderCapturesCreatureAndOwnerRescuesIt) {
    RunPlayers(
        [](Duelist& player, int playerIndex) {
            if (playerIndex == 0) return player.Invade();
            player.RescueCaptive("Ada");
        },
        [](Accounts& accounts) {
            // Determines the winners: Ada beats Bob's first team, but loses to his other creatures.
            std::ranges::for_each(accounts, AddWeeksOfProgress);
            auto& [ada, bob] = accounts;
            for (auto& ruvo : *ada.profile.ruvos) ruvo->exp = 1500;
            for (auto& ruvo : *bob.profile.ruvos) ruvo->exp = 900'000;
            for (const auto& uid : *bob.profile.teams->front().uids) bob.FindRuvo(*uid)->exp = 0;
            // Guarantees a capture.
            Json tables = ParseJson(*host::ReadFile("assets/bundles/staticdata/data.json~"), "");
            tables["pvpKidnapRate"] = {Json::object(), {{"rate", 1}}};
            Service<StaticDataContainer>().Replace(tables);
        });
    constexpr std::array<int32_t, 3> allDefeated{};
    for (const DeviceReport& report : sharedState.reports)
        EXPECT_EQ(report.LastResult().rivalHp, allDefeated);
}

TEST_F(Duel, PlayerFinishesBattleAfterRivalLeaves) {
    Fight({unlimitedRounds, 1});
    const DeviceReport& ada = sharedState.reports[0];
    EXPECT_NE(ada.LastResult().ownHp, ada.LastResult().rivalHp);
    EXPECT_EQ(ada.coins, ada.GetExpectedCoins());
}

TEST_F(Duel, WaitingForAbsentRivalTimesOut) {
    RunPlayers([](Duelist& player, int playerIndex) {
        const bool isAbsent = playerIndex == 1;
        player.FailMatchmaking(isAbsent,
                               LanguageMgr::getText(isAbsent ? "pvp/realtime/timeout/desc"
                                                             : "battle/pvp/rivalDC/disc"));
    });
}

/// Simulates players who may decline, hesitate or disconnect. The environment variable DUELS sets
/// the number of duels.
TEST_F(Duel, PlayersAreNeverStuckBetweenBattles) {
    const char* const requestedCount = std::getenv("DUELS");
    const int32_t duelCount = requestedCount ? std::atoi(requestedCount) : 3;
    RunPlayers([&](Duelist& player, int) { player.FightDuels(duelCount, unlimitedRounds); },
               [](Accounts& accounts) { std::ranges::for_each(accounts, AddWeeksOfProgress); },
               Behaviour::Erratic, 300 * static_cast<unsigned>(duelCount));
    const auto& [ada, bob] = sharedState.reports;
    const auto outcomes = [](const DeviceReport& report) {
        return std::span(report.results).first(std::size_t(report.count));
    };
    for (const DuelResult& adaOutcome : outcomes(ada)) {
        // A player who was disconnected before the first round has no record of the duel.
        const auto other = std::ranges::find_if(outcomes(bob), [&](const DuelResult& outcome) {
            return std::abs(outcome.time - adaOutcome.time) < 10;
        });
        if (other == outcomes(bob).end() || adaOutcome.wasDisconnected || other->wasDisconnected)
            continue;
        EXPECT_EQ(adaOutcome.ownHp, other->rivalHp) << "at " << adaOutcome.time;
        EXPECT_EQ(other->ownHp, adaOutcome.rivalHp) << "at " << adaOutcome.time;
    }
}

}  // namespace
}  // namespace ruvo
