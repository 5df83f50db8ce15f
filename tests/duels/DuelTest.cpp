#include <algorithm>
#include <span>

#include "base/Json.h"
#include "definitions/Formulas.h"
#include "host/device/Files.h"
#include "practice-server/PracticeServer.h"
#include "tests/screens/Duelist.h"
#include "tests/screens/PracticeGame.h"

// Two simulated players duel each other in the complete game. Each plays in a separate process.
namespace ruvo {
namespace {

struct Duel : testing::Test {
    ~Duel() override {
        SharedDuelState::Remove(shared);
        std::filesystem::remove_all(folder);
    }

    using Accounts = std::array<practice::Account, 2>;
    using Play = std::function<void(Duelist&, int place)>;

    /// Runs `play` on both devices, and fails if it fails on either of them.
    void Let(const Play& play, const std::function<void(Accounts&)>& prepare = {},
             Behaviour behaviour = Behaviour::Cooperative, unsigned seconds = 300) {
        std::array<pid_t, 2> devices{};
        for (int place = 0; place < 2; ++place) {
            devices[place] = ForkDevice(
                shared, place, [&](Duelist& player) { play(player, place); }, behaviour, seconds);
        }
        // Created after forking, since it starts threads.
        const host::Application app;
        LoadGameData();
        practice::Accounts stored(folder);
        Accounts accounts{stored.Create(SharedDuelState::device, "Ada"),
                          stored.Create(SharedDuelState::device, "Bob")};
        std::ranges::for_each(accounts, FinishTutorials);
        if (prepare) prepare(accounts);
        for (std::size_t i = 0; i < 2; ++i) {
            stored.Save(accounts[i]);
            accounts[i].Id().copy(shared.reports[i].account, sizeof(Report::account) - 1);
        }
        const practice::PracticeServer server({.folder = folder});
        shared.port = server.Port();
        for (const pid_t device : devices) {
            int status = 1;
            waitpid(device, &status, 0);
            EXPECT_EQ(status, 0);
        }
    }
    /// Fights a duel. Each player leaves after the given number of rounds.
    void Fight(std::array<int32_t, 2> rounds) {
        Let([&](Duelist& player, int place) { player.Fight(1, rounds.at(std::size_t(place))); });
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("duel-" + practice::RandomId(8));
    SharedDuelState& shared = SharedDuelState::Make();
};

TEST_F(Duel, BothPlayersSeeTheSameBattle) {
    Fight({unlimitedRounds, unlimitedRounds});
    const auto& [ada, bob] = shared.reports;
    EXPECT_EQ(ada.LastOutcome().ownHp, bob.LastOutcome().rivalHp);
    EXPECT_EQ(bob.LastOutcome().ownHp, ada.LastOutcome().rivalHp);
    EXPECT_NE(ada.LastOutcome().ownHp, ada.LastOutcome().rivalHp);
    EXPECT_EQ(ada.coins, ada.ExpectedCoins());
    EXPECT_EQ(bob.coins, bob.ExpectedCoins());
}

TEST_F(Duel, InvitedFriendCanJoin) {
    Let(
        [](Duelist& player, int place) {
            player.opponent = "Bob";
            if (place == 1) player.screen.clear();
            player.shouldMinimise = place == 1;
            player.Fight(1, unlimitedRounds);
        },
        [](Accounts& accounts) {
            for (std::size_t i = 0; i < 2; ++i) {
                accounts[i].relationships[accounts[1 - i].Id()] = practice::Account::isFriend;
            }
        });
    const auto& [ada, bob] = shared.reports;
    EXPECT_EQ(ada.LastOutcome().ownHp, bob.LastOutcome().rivalHp);
    EXPECT_EQ(bob.LastOutcome().ownHp, ada.LastOutcome().rivalHp);
}

TEST_F(Duel, InvaderCapturesCreatureAndOwnerFreesIt) {
    Let(
        [](Duelist& player, int place) {
            if (place == 0) return player.Invade();
            player.FreeCaptive("Ada");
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
    constexpr std::array<int32_t, 3> fallen{};
    for (const Report& report : shared.reports) EXPECT_EQ(report.LastOutcome().rivalHp, fallen);
}

TEST_F(Duel, PlayerFinishesBattleAfterRivalLeaves) {
    Fight({unlimitedRounds, 1});
    const Report& ada = shared.reports[0];
    EXPECT_NE(ada.LastOutcome().ownHp, ada.LastOutcome().rivalHp);
    EXPECT_EQ(ada.coins, ada.ExpectedCoins());
}

TEST_F(Duel, WaitingForAbsentRivalEnds) {
    Let([](Duelist& player, int place) {
        const bool isAway = place == 1;
        player.FailMatchmaking(isAway, LanguageMgr::getText(isAway ? "pvp/realtime/timeout/desc"
                                                                   : "battle/pvp/rivalDC/disc"));
    });
}

/// The players may decline, hesitate or disconnect. The environment variable DUELS sets the number
/// of duels.
TEST_F(Duel, PlayersAreNeverStuckBetweenBattles) {
    const char* const asked = std::getenv("DUELS");
    const int32_t duels = asked ? std::atoi(asked) : 3;
    Let([&](Duelist& player, int) { player.Fight(duels, unlimitedRounds); },
        [](Accounts& accounts) { std::ranges::for_each(accounts, AddWeeksOfProgress); },
        Behaviour::Erratic, 300 * static_cast<unsigned>(duels));
    const auto& [ada, bob] = shared.reports;
    const auto outcomes = [](const Report& report) {
        return std::span(report.outcomes).first(std::size_t(report.count));
    };
    for (const Outcome& one : outcomes(ada)) {
        // A player who was disconnected before the first round has no record of the duel.
        const auto other = std::ranges::find_if(outcomes(bob), [&](const Outcome& outcome) {
            return std::abs(outcome.time - one.time) < 10;
        });
        if (other == outcomes(bob).end() || one.wasDisconnected || other->wasDisconnected) continue;
        EXPECT_EQ(one.ownHp, other->rivalHp) << "at " << one.time;
        EXPECT_EQ(other->ownHp, one.rivalHp) << "at " << one.time;
    }
}

}  // namespace
}  // namespace ruvo
