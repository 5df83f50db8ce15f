#include <gmock/gmock.h>

#include <set>

#include "tests/practice/Actions.h"
#include "wire/messages/LobbyRequests.h"

namespace ruvo {
namespace {

using namespace std::chrono_literals;
using enum InnerGamePacketType;
using enum practice::RequestError;

constexpr int32_t invadingTeam = 0;

/// Returns the players who can be invaded.
std::vector<MPAggressionStruct> FindTargets(Player& player, bool isPaid = false) {
    constexpr int32_t region = 1;
    const auto request = C2SLobbySearchAggressionRequest::Build(region, isPaid);
    return *player.Request<MPLobbySearchAggressionStruct>(request).rival;
}

/// Like `FindTargets`, but pays for a search that also finds other players.
std::vector<MPAggressionStruct> FindNewTargets(Player& player) {
    return FindTargets(player, /*isPaid=*/true);
}

MPLobbyEnterAggressionStruct Invade(Player& invader, const std::string& target) {
    return invader.Request<MPLobbyEnterAggressionStruct>(
        C2SLobbyEnterAggressionRequest::Build(target, invadingTeam));
}

MPLobbyEnterAggressionStruct ResumeInvasion(Player& invader) {
    return Invade(invader, "");
}

MPFinishAggressionStruct FinishInvasion(Player& invader, NetFinishStatus result) {
    return invader.Request<MPFinishAggressionStruct>(
        C2SFinishAggressionRequest::Build(result, {5, 5, 5}));
}

/// A fixture in which Ada can invade Bob.
struct PracticeInvasions : TwoPlayersTest {
    PracticeInvasions() {
        ChangeAccount(bob, [](practice::Account& account) {
            FinishTutorial(account);
            account.profile.trophies = bobsTrophies;
        });
        // Only players who have been found can be invaded.
        FindTargets(ada);
    }

    /// Shields Bob for an hour.
    void ActivateBobsShield() {
        ChangeAccount(bob, [](practice::Account& account) {
            account.profile.shieldTimeStamp =
                static_cast<int32_t>(practice::Now() + practice::secondsPerHour);
        });
    }
    MPFinishAggressionStruct DefeatBob() {
        Invade(ada, bob.id);
        return FinishInvasion(ada, NetFinishStatus::Win);
    }
    MPFinishAggressionStruct LoseToBob() {
        Invade(ada, bob.id);
        return FinishInvasion(ada, NetFinishStatus::Lose);
    }
    /// Waits until Bob is notified of an invasion, and returns the change of his trophies.
    int32_t AwaitReportedTrophies() {
        return std::stoi(*bob.Await<MPMail>(kMailListResponse).parameters->at(0));
    }

    static constexpr int32_t bobsTrophies = 50;
    const int32_t maxInvasions = practice::GetMaxInvasions();
};

TEST_F(TwoPlayersTest, TutorialProtectsFromInvasion) {
    EXPECT_EQ(FindTargets(ada).size(), 0u);
    ChangeAccount(bob, FinishTutorial);
    EXPECT_EQ(FindTargets(ada).size(), 1u);
}

TEST_F(PracticeInvasions, ShieldHidesPlayerUntilItEnds) {
    ActivateBobsShield();
    EXPECT_EQ(FindTargets(ada).size(), 0u);
    AdvanceClock(1h);
    EXPECT_EQ(FindTargets(ada).size(), 1u);
}

TEST_F(PracticeInvasions, ShieldedPlayerCannotBeInvaded) {
    ActivateBobsShield();
    EXPECT_EQ(CatchError([&] { Invade(ada, bob.id); }), Refused(TargetShielded));
}

TEST_F(PracticeInvasions, OnlyPaidSearchFindsNewTargets) {
    Player cleo(server, "cleo");
    ChangeAccount(cleo, FinishTutorial);
    EXPECT_EQ(FindTargets(ada).size(), 1u);
    EXPECT_EQ(FindNewTargets(ada).size(), 2u);
}

TEST_F(PracticeInvasions, SearchForNewTargetsCostsDisplayedPrice) {
    Player cleo(server, "cleo");
    ChangeAccount(cleo, FinishTutorial);
    const int32_t initialGems = ada.GetProfile().gems;
    FindNewTargets(ada);
    EXPECT_EQ(ada.GetProfile().gems, initialGems - Def::GetInvasionSearchCost());
}

TEST_F(PracticeInvasions, SearchIsRejectedIfAllTargetsAreKnown) {
    EXPECT_EQ(CatchError([&] { FindNewTargets(ada); }), Refused(NoNewTargets));
}

TEST_F(PracticeInvasions, ResumingIsFree) {
    EXPECT_EQ(Invade(ada, bob.id).aggressionCount, maxInvasions - 1);
    EXPECT_EQ(ResumeInvasion(ada).aggressionCount, maxInvasions - 1);
}

TEST_F(PracticeInvasions, ShieldEndsInterruptedInvasion) {
    Invade(ada, bob.id);
    ActivateBobsShield();
    EXPECT_EQ(CatchError([&] { ResumeInvasion(ada); }), Refused(TargetShielded));
    const MPProfile me = ada.Reconnect();
    EXPECT_EQ(me.resumedungeonid, 0);
    EXPECT_EQ(me.aggressionCount, maxInvasions) << "the invasion should be refunded";
}

TEST_F(PracticeInvasions, RequireRemainingInvasion) {
    ChangeAccount(ada, [](practice::Account& account) { account.profile.aggressionCount = 0; });
    EXPECT_EQ(CatchError([&] { Invade(ada, bob.id); }), Refused(InsufficientFunds));
}

TEST_F(PracticeInvasions, VictoryMovesTrophies) {
    EXPECT_EQ(DefeatBob().trophies, 2);
    EXPECT_EQ(AwaitReportedTrophies(), -2);
    EXPECT_EQ(bob.GetProfile().trophies, bobsTrophies - 2);
}

TEST_F(PracticeInvasions, AllianceSeesLostTrophies) {
    Player cleo(server, "cleo");
    AddAlliance({{bob.id, AllianceRole::kAMember}, {cleo.id, AllianceRole::kAMember}});
    DefeatBob();
    const auto update = cleo.Await<MPAllianceInfoUpdateStruct>(kAllianceInfoUpdate);
    EXPECT_EQ(update.allianceInfoUpdate.trophies, bobsTrophies - 2);
}

TEST_F(PracticeInvasions, DefeatedPlayerMustBeFoundAgain) {
    DefeatBob();
    EXPECT_EQ(CatchError([&] { Invade(ada, bob.id); }), Refused(InvalidState));
    FindNewTargets(ada);
    EXPECT_NO_THROW(Invade(ada, bob.id));
}

TEST_F(PracticeInvasions, DefeatCostsMoreTrophiesThanDefenderWins) {
    ChangeAccount(ada, [](practice::Account& account) { account.profile.trophies = 20; });
    EXPECT_EQ(LoseToBob().trophies, 20 - 5);
    EXPECT_EQ(AwaitReportedTrophies(), 3);
}

TEST_F(PracticeInvasions, TrophiesCannotBecomeNegative) {
    ChangeAccount(ada, [](practice::Account& account) { account.profile.trophies = 2; });
    EXPECT_EQ(LoseToBob().trophies, 0);
}

TEST_F(PracticeInvasions, DefeatEndsWinningStreak) {
    EXPECT_EQ(DefeatBob().winCombos, 1);
    FindNewTargets(ada);
    EXPECT_EQ(LoseToBob().winCombos, 0);
}

// Captives

/// Captures one of the owner's creatures for an hour.
void Capture(practice::Account& owner, std::size_t index, const std::string& captor) {
    MPRuvoStruct& ruvo = *owner.profile.ruvos->at(index);
    ruvo.lastStatus = RuvoStatus::kKidnapped;
    owner.captives[*ruvo.uid] = {captor, practice::Now() + practice::secondsPerHour};
}

/// A fixture in which Ada has captured Bob's first creature for an hour.
struct PracticeCaptives : TwoPlayersTest {
    PracticeCaptives() {
        ChangeAccount(bob, [&](practice::Account& account) { Capture(account, 0, ada.id); });
        captive = *bob.GetProfile().ruvos->at(0)->uid;
    }

    /// Replaces Bob's team, which contains the captive.
    void ReplaceTeam() {
        const NullableText otherRuvo = bob.GetProfile().ruvos->at(1)->uid;
        bob.Request(C2STeamEdit::Build({{"", {{otherRuvo}}}}));
    }
    void StartRescue() {
        bob.Request<MPLobbyEnterAggressionStruct>(
            C2SEnterResqueRequest::Build(captive, invadingTeam));
    }
    void FinishRescue(NetFinishStatus result) {
        bob.Request(C2SFinishResqueRequest::Build(result, {5}));
    }
    bool IsCaptive() { return bob.GetProfile().ruvos->at(0)->lastStatus == RuvoStatus::kKidnapped; }
    /// Pays gems for the captive, and returns the number of gems left.
    int32_t PayRansom() {
        constexpr int32_t withGems = 1;
        const auto request = C2SRedeuceKidnapRequest::Build(captive, withGems);
        return bob.Request<MPKidnapReduceTimeStruct>(request).items->at(0)->itemquantity;
    }

    std::string captive;
};

TEST_F(PracticeCaptives, AreListedWithTheirCaptor) {
    const auto captives =
        *bob.Request<MPResqueRivalDataList>(C2SSearchResqueRequest::Build(0)).rival;
    ASSERT_EQ(captives.size(), 1u);
    EXPECT_EQ(captives[0].kidnappedruvoid, captive);
    EXPECT_EQ(captives[0].kidnapperalias, "ada");
}

TEST_F(PracticeCaptives, RansomIsPaidOnce) {
    const int32_t initialGems = bob.GetProfile().gems;
    const int32_t ransom = Def::FindBoostCost(practice::secondsPerHour).value();
    EXPECT_EQ(PayRansom(), initialGems - ransom);
    EXPECT_EQ(PayRansom(), initialGems - ransom) << "the creature is free already";
}

TEST_F(PracticeCaptives, MustBeReplacedInRescuingTeam) {
    EXPECT_EQ(CatchError([&] { StartRescue(); }), Refused(InvalidTeam));
    ReplaceTeam();
    EXPECT_NO_THROW(StartRescue());
}

TEST_F(PracticeCaptives, AreFreedOnlyByVictory) {
    // The captive can't take part in its own rescue.
    ReplaceTeam();

    StartRescue();
    FinishRescue(NetFinishStatus::Lose);
    EXPECT_TRUE(IsCaptive());

    StartRescue();
    FinishRescue(NetFinishStatus::Win);
    EXPECT_EQ(AwaitRuvo(bob).lastStatus, RuvoStatus::kLocateUnknown) << "it should be at home";
}

// Residents

/// A fixture with residents, whose creatures Ada can buy and whom she can invade.
struct PracticeResidents : OnePlayerTest {
    PracticeResidents() { RestartAndReconnect(); }

    void RestartAndReconnect() {
        RestartWithResidents();
        ada.Reconnect();
    }
    void ForEachResident(const std::function<void(practice::Account&)>& function) {
        RunOnServer([&] {
            for (const practice::Account& account : server->accounts.All()) {
                if (account.IsNpc()) function(server->accounts.Change(account.Id()));
            }
        });
    }
    /// Captures two of each resident's three fighters for an hour.
    void CaptureTwoFightersOfEach() {
        ForEachResident([&](practice::Account& resident) {
            for (const std::size_t fighter : {0, 1}) Capture(resident, fighter, ada.id);
        });
    }
    std::set<int32_t> GetOfferedSpecies() {
        std::set<int32_t> species;
        for (const auto& offer : SearchMarket(ada)) species.insert(offer.snapshot->id);
        return species;
    }
    void BuyOfferedRuvo() {
        ChangeAccount(ada, [](practice::Account& account) { account.profile.money = 10'000; });
        const std::string ruvo = *SearchMarket(ada).at(0).snapshot->uid;
        ada.Request(C2SAuctionBuyItem::Build(ruvo));
    }
    /// Starts the invasion of a resident, and returns the defending creatures.
    std::vector<MPBattleData> InvadeResident() {
        return *Invade(ada, *FindTargets(ada).at(0).uuid).rivalteam;
    }
};

TEST_F(PracticeResidents, OfferTalentedCreatures) {
    const auto offers = SearchMarket(ada);
    ASSERT_EQ(offers.size(), 3u);
    for (const MPAuctionSellerStruct& offer : offers) EXPECT_GT(offer.snapshot->hpShift, 0);
}

TEST_F(PracticeResidents, ChangeOffersOnlyAfterExpiry) {
    const int64_t expiry = SearchMarket(ada).at(0).timeStamp;
    const std::set<int32_t> initialSpecies = GetOfferedSpecies();
    // Residents change their offers only when the server starts.
    AdvanceClockTo(expiry - 60);
    RestartAndReconnect();
    EXPECT_EQ(GetOfferedSpecies(), initialSpecies);
    AdvanceClockTo(expiry + 60);
    RestartAndReconnect();
    EXPECT_NE(GetOfferedSpecies(), initialSpecies);
}

TEST_F(PracticeResidents, KeepOfferingSoldCreatures) {
    BuyOfferedRuvo();
    EXPECT_EQ(SearchMarket(ada).size(), 3u);
}

TEST_F(PracticeResidents, KeepOffersUntilRestart) {
    AdvanceClock(30 * day);
    EXPECT_EQ(SearchMarket(ada).size(), 3u);
    EXPECT_NO_THROW(BuyOfferedRuvo());
}

TEST_F(PracticeResidents, CaptivesDefendThemOnlyAfterReturn) {
    CaptureTwoFightersOfEach();
    EXPECT_EQ(InvadeResident().size(), 1u);
    FinishInvasion(ada, NetFinishStatus::Win);
    AdvanceClock(1h);
    EXPECT_EQ(InvadeResident().size(), 3u);
}

TEST_F(PracticeResidents, ReceiveNoMails) {
    BuyOfferedRuvo();
    InvadeResident();
    FinishInvasion(ada, NetFinishStatus::Win);
    ForEachResident([](const practice::Account& resident) {
        EXPECT_TRUE(resident.profile.mails->empty()) << "nobody would read them";
    });
}

}  // namespace
}  // namespace ruvo
