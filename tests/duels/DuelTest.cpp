#include <algorithm>
#include <span>

#include "definitions/Formulas.h"
#include "practice-server/PracticeServer.h"
#include "tests/StaticData.h"
#include "tests/screens/Duelist.h"
#include "tests/screens/PracticeGame.h"

// Runs duels between two simulated players in the complete game, each in a separate process.
namespace ruvo {
namespace {

using Accounts = std::array<practice::Account, 2>;

struct DuelOptions {
    /// Changes the players' accounts before they log in.
    std::function<void(Accounts&)> prepare = [](Accounts&) {};
    Behaviour behaviour = Behaviour::Cooperative;
    int32_t maxSeconds = 300;
};

struct Duel : testing::Test {
    ~Duel() override {
        SharedDuelState::Remove(sharedState);
        std::filesystem::remove_all(folder);
    }

    /// The actions of Ada and Bob, in this order.
    using Actions = std::array<std::function<void(Duelist&)>, 2>;

    /// Runs each player's actions in a separate process. Fails if either process fails.
    void RunPlayers(const Actions& actions, const DuelOptions& options = {}) {
        std::array<pid_t, 2> devices{};
        for (std::size_t i = 0; i < 2; ++i) {
            devices[i] = ForkDevice(sharedState, static_cast<int>(i), actions[i], options.behaviour,
                                    static_cast<unsigned>(options.maxSeconds));
        }
        // Created after forking, since it starts threads.
        const host::Application app;
        LoadGameData();
        practice::Accounts stored(folder);
        Accounts accounts{stored.Create(SharedDuelState::deviceId, "Ada"),
                          stored.Create(SharedDuelState::deviceId, "Bob")};
        std::ranges::for_each(accounts, FinishTutorials);
        options.prepare(accounts);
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
    /// Returns the action of a player who fights a duel and leaves after the given number of
    /// rounds.
    static std::function<void(Duelist&)> FightFor(int32_t rounds) {
        return [rounds](Duelist& player) { player.FightDuels(1, rounds); };
    }
    static void ExpectSameBattle(const DuelResult& ada, const DuelResult& bob) {
        const testing::Message startTime = testing::Message()
                                           << "The duel started after " << ada.time << " seconds";
        EXPECT_EQ(ada.ownHp, bob.rivalHp) << startTime;
        EXPECT_EQ(bob.ownHp, ada.rivalHp) << startTime;
    }
    /// Compares the players' results of all duels in which nobody was disconnected.
    void ExpectSameBattles() const {
        const auto getResults = [](const DeviceReport& report) {
            return std::span(report.results).first(std::size_t(report.count));
        };
        // Each player selects a team first, so the battle doesn't start at exactly the same time.
        constexpr double maxStartDifference = 10;
        const auto bobsResults = getResults(bob);
        for (const DuelResult& adasResult : getResults(ada)) {
            const auto bobsResult =
                std::ranges::find_if(bobsResults, [&](const DuelResult& result) {
                    return std::abs(result.time - adasResult.time) < maxStartDifference;
                });
            // A player who was disconnected before the first round has no record of the duel.
            if (bobsResult == bobsResults.end() || adasResult.wasDisconnected ||
                bobsResult->wasDisconnected)
                continue;
            ExpectSameBattle(adasResult, *bobsResult);
        }
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("duel-" + practice::GenerateSecureId(8));
    SharedDuelState& sharedState = SharedDuelState::Allocate();
    const DeviceReport &ada = sharedState.reports[0], &bob = sharedState.reports[1];
};

TEST_F(Duel, PlayersAgreeOnWinnerWhoIsRewarded) {
    RunPlayers({FightFor(unlimitedRounds), FightFor(unlimitedRounds)});
    ExpectSameBattle(ada.LastResult(), bob.LastResult());
    EXPECT_NE(ada.LastResult().ownHp, ada.LastResult().rivalHp) << "the duel must have a winner";
    EXPECT_EQ(ada.coins, ada.GetExpectedCoins());
    EXPECT_EQ(bob.coins, bob.GetExpectedCoins());
}

void MakeFriends(Accounts& accounts) {
    auto& [ada, bob] = accounts;
    ada.relationships[bob.Id()] = practice::Account::friends;
    bob.relationships[ada.Id()] = practice::Account::friends;
}

/// Invites a friend to a duel, and fights it.
void InviteToDuel(Duelist& player, const char* friendName) {
    player.opponentName = friendName;
    player.FightDuels(1, unlimitedRounds);
}

/// Waits for an invitation to a duel, and fights it. The game is minimised when the duel starts.
void AcceptInvitationAndMinimise(Duelist& player) {
    player.screen = "";
    player.opponentName = "nobody";
    player.shouldMinimise = true;
    player.FightDuels(1, unlimitedRounds);
}

TEST_F(Duel, InvitedFriendCanMinimiseGameBeforeDuelStarts) {
    const auto inviteBob = [](Duelist& player) { InviteToDuel(player, "Bob"); };
    RunPlayers({inviteBob, AcceptInvitationAndMinimise}, {.prepare = MakeFriends});
    ExpectSameBattle(ada.LastResult(), bob.LastResult());
}

void AddProgress(Accounts& accounts) {
    std::ranges::for_each(accounts, AddWeeksOfProgress);
}

/// Makes Ada's creatures stronger than Bob's first team, but weaker than his other creatures.
void AdjustStrengths(Accounts& accounts) {
    constexpr int32_t beginner = 0;
    constexpr int32_t advanced = 1500;
    constexpr int32_t expert = 900'000;
    auto& [ada, bob] = accounts;
    for (auto& ruvo : *ada.profile.ruvos) ruvo->exp = advanced;
    for (auto& ruvo : *bob.profile.ruvos) ruvo->exp = expert;
    for (const auto& uid : *bob.profile.teams->front().uids) bob.FindRuvo(*uid)->exp = beginner;
}

/// Lets the winner of every invasion capture a creature.
void GuaranteeCapture() {
    Json tables = ReadStaticData();
    tables["pvpKidnapRate"] = {Json::object(), {{"rate", 1}}};
    Service<StaticDataContainer>().Replace(tables);
}

TEST_F(Duel, InvaderCapturesCreatureAndOwnerRescuesIt) {
    const auto prepare = [](Accounts& accounts) {
        AddProgress(accounts);
        AdjustStrengths(accounts);
        GuaranteeCapture();
    };
    const auto invadeBob = [](Duelist& player) { player.Invade(); };
    const auto rescueCaptive = [](Duelist& player) { player.RescueCaptive("Ada"); };
    RunPlayers({invadeBob, rescueCaptive}, {.prepare = prepare});

    constexpr std::array<int32_t, 3> allDefeated{};
    EXPECT_EQ(ada.LastResult().rivalHp, allDefeated) << "Ada must win the invasion";
    EXPECT_EQ(bob.LastResult().rivalHp, allDefeated) << "Bob must win the rescue";
}

TEST_F(Duel, PlayerFinishesBattleAfterRivalLeaves) {
    RunPlayers({FightFor(unlimitedRounds), FightFor(1)});
    EXPECT_NE(ada.LastResult().ownHp, ada.LastResult().rivalHp) << "the duel must have a winner";
    EXPECT_EQ(ada.coins, ada.GetExpectedCoins());
}

/// Waits in the lobby until the game shows the expected message.
void StayInLobby(Duelist& player, const char* expectedMessage) {
    constexpr bool isAway = false;
    player.FailMatchmaking(isAway, LanguageMgr::getText(expectedMessage));
}

/// Minimises the game in the lobby until it shows the expected message.
void LeaveLobby(Duelist& player, const char* expectedMessage) {
    constexpr bool isAway = true;
    player.FailMatchmaking(isAway, LanguageMgr::getText(expectedMessage));
}

TEST_F(Duel, BothPlayersAreToldIfOneLeavesLobby) {
    constexpr const char *rivalHasLeft = "battle/pvp/rivalDC/disc",
                         *waitHasTimedOut = "pvp/realtime/timeout/desc";
    const auto stay = [](Duelist& player) { StayInLobby(player, rivalHasLeft); };
    const auto leave = [](Duelist& player) { LeaveLobby(player, waitHasTimedOut); };
    // Fails if a player doesn't see the message.
    RunPlayers({stay, leave});
}

/// Returns the number of duels between erratic players. Set the environment variable DUELS for a
/// more thorough test.
int32_t GetDuelCount() {
    const char* const requestedCount = std::getenv("DUELS");
    return requestedCount ? std::atoi(requestedCount) : 3;
}

// The players sometimes decline, hesitate or disconnect, always with the same random numbers.
TEST_F(Duel, ErraticPlayersFinishAllDuels) {
    const int32_t duelCount = GetDuelCount();
    const auto fight = [&](Duelist& player) { player.FightDuels(duelCount, unlimitedRounds); };
    // Fails if a player gets stuck.
    RunPlayers(
        {fight, fight},
        {.prepare = AddProgress, .behaviour = Behaviour::Erratic, .maxSeconds = 300 * duelCount});
    ExpectSameBattles();
}

}  // namespace
}  // namespace ruvo
