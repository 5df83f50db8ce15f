#include <gmock/gmock.h>

#include "app/model/LocalDataMgr.h"
#include "base/Json.h"
#include "base/Log.h"
#include "connection/model/ServerLink.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/waiting/SavedTeams.h"
#include "definitions/StaticDataContainer.h"
#include "host/Application.h"
#include "host/device/Preferences.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"
#include "social/model/FriendsManager.h"
#include "social/model/MailCacheManager.h"
#include "social/model/PlayerProfileCacheDatabase.h"
#include "wire/messages/AccountRequests.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::SizeIs;
using enum Friend::FriendRelationShip;
using enum PlayerProperty;

/// A fixture for a player with the creatures "a" and "b", whose first team is led by "b".
struct PlayerTest : testing::Test {
    PlayerTest() {
        Service<StaticDataContainer>().Load(ParseJson(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1, "baseHp": 60}, {"id": 2, "exp": 1}],
            "exp1": [0, 100], "kxp": [0, 50, 200],
            "gmSettings": [{"key": "AggressionDailyLimit", "value": 5}]
        })",
                                                      "players"));
        profile.uuid = "me";
        profile.ruvos = {MakeCreature("a", 1), MakeCreature("b", 2)};
        Team firstTeam(0);
        firstTeam.UpdateMember({"b", "a"});
        profile.teams = {firstTeam};
    }

    /// Creates the player from `profile`, and records changes to their properties.
    Player& CreatePlayer() {
        player = std::make_unique<Player>(profile);
        subscription = player->OnPlayerPropertyChanged.Subscribe(
            [this](PlayerProperty property, int32_t value) {
                changes.emplace_back(property, value);
            });
        return *player;
    }

    static std::shared_ptr<Ruvo> MakeCreature(const std::string& uid, int32_t species = 1) {
        RuvoValues values;
        values.id = species;
        values.lifePoint = 3;
        return std::make_shared<Ruvo>(uid, values);
    }

    /// The value of "AggressionDailyLimit".
    static constexpr int32_t dailyInvasions = 5;
    host::Application app;
    NetProfile profile;
    std::unique_ptr<Player> player;
    Subscription subscription;
    std::vector<std::pair<PlayerProperty, int32_t>> changes;
};

// Balances

TEST_F(PlayerTest, CanSpendWholeBalance) {
    profile.money = 100;
    EXPECT_TRUE(CreatePlayer().updateMoney(-100));
    EXPECT_THAT(changes, ElementsAre(Pair(Coins, 0)));
}

TEST_F(PlayerTest, CannotSpendMoreThanBalance) {
    profile.money = 100;
    EXPECT_FALSE(CreatePlayer().updateMoney(-101));
    EXPECT_THAT(changes, IsEmpty());
}

TEST_F(PlayerTest, CanPayUpToBalance) {
    profile.money = 100;
    profile.gems = 10;
    const Player& player = CreatePlayer();
    EXPECT_TRUE(player.CanPay(100, Def::CurrencyType::Coins));
    EXPECT_FALSE(player.CanPay(101, Def::CurrencyType::Coins));
    EXPECT_TRUE(player.CanPay(10, Def::CurrencyType::Gem));
    EXPECT_FALSE(player.CanPay(11, Def::CurrencyType::Gem));
}

TEST_F(PlayerTest, PricesAreRoundedDown) {
    profile.money = 100;
    EXPECT_TRUE(CreatePlayer().CanPay(100.9f, Def::CurrencyType::Coins));
}

TEST_F(PlayerTest, BalanceDoesNotOverflow) {
    profile.money = 100;
    Player& player = CreatePlayer();
    player.updateMoney(INT32_MAX);
    EXPECT_EQ(player.Money(), INT32_MAX);
}

TEST_F(PlayerTest, TrophiesCannotBeNegative) {
    profile.trophies = 5;
    CreatePlayer().updateTrophies(-8);
    EXPECT_THAT(changes, ElementsAre(Pair(Trophies, 0)));
}

TEST_F(PlayerTest, RemainingInvasionsCannotExceedDailyLimit) {
    profile.aggressionCount = dailyInvasions - 1;
    CreatePlayer().updateAggressionCount(3);
    EXPECT_THAT(changes, ElementsAre(Pair(AggressionCount, dailyInvasions)));
}

TEST_F(PlayerTest, RemainingInvasionsCannotBeNegative) {
    profile.aggressionCount = 1;
    CreatePlayer().updateAggressionCount(-3);
    EXPECT_THAT(changes, ElementsAre(Pair(AggressionCount, 0)));
}

TEST_F(PlayerTest, OnlyLevelIncreasesAreReported) {
    constexpr int32_t expForLevel2 = 50;
    Player& player = CreatePlayer();
    player.SetExp(expForLevel2);
    player.SetExp(0);
    EXPECT_EQ(player.Level(), 1);
    EXPECT_THAT(changes, ElementsAre(Pair(Level, 2)));
}

// Items

TEST_F(PlayerTest, ItemUpdatesContainNewTotals) {
    using enum Def::ItemCategory;
    profile.money = 100;
    profile.ruvoCapacity = 30;
    profile.inventory = {{Def::LpPotion, LpPotion, 5}};
    Player& player = CreatePlayer();
    player.UpdateItems({{.category = Coins, .quantity = 250},
                        {.category = RuvoCapacity, .quantity = 40},
                        {Def::LpPotion, LpPotion, 4},
                        {Def::LpPotion, LpPotion, 3}});
    EXPECT_EQ(player.Money(), 250);
    EXPECT_EQ(player.MaxCharacterCapacity(), 40);
    EXPECT_EQ(player.GetQuantity(Def::LpPotion), 3);
}

TEST_F(PlayerTest, ItemUpdatesContainAdditionalInvasions) {
    profile.aggressionCount = 1;
    Player& player = CreatePlayer();
    player.UpdateItems({{.category = Def::ItemCategory::RecoverPvP, .quantity = 2}});
    EXPECT_EQ(player.AggressionCount(), 1 + 2);
}

TEST_F(PlayerTest, ItemUpdatesContainNewCreatures) {
    using enum Def::ItemCategory;
    const auto partner =
        std::make_shared<ruvo::RuvoSnapshot>("partner", MakeCreature("c")->Values());
    Player& player = CreatePlayer();
    player.UpdateItems({{.category = Egg, .quantity = 1, .extra = MakeCreature("egg")},
                        {.category = RuvoSnapshot, .quantity = 1, .extra = partner}});
    EXPECT_TRUE(player.Ruvos().hasRuvo("egg"));
    EXPECT_TRUE(player.OnceRuvos().hasRuvo("partner"));
}

TEST_F(PlayerTest, GainedItemsAreAddedToTotals) {
    using enum Def::ItemCategory;
    profile.money = 100;
    profile.aggressionCount = 3;
    profile.inventory = {{Def::LpPotion, LpPotion, 3}};
    Player& player = CreatePlayer();
    player.UpdateItems(player.AdjustItemQuantity({{.category = Coins, .quantity = 50},
                                                  {.category = RecoverPvP, .quantity = 1},
                                                  {Def::LpPotion, LpPotion, 2},
                                                  {Def::LpPotion, LpPotion, 5}}));
    EXPECT_EQ(player.Money(), 100 + 50);
    EXPECT_EQ(player.AggressionCount(), 3 + 1);
    EXPECT_EQ(player.GetQuantity(Def::LpPotion), 3 + 2 + 5);
}

TEST_F(PlayerTest, DifferentExtensionsIncreaseSameCapacity) {
    using enum Def::ItemCategory;
    constexpr int32_t smallExtension = 70, largeExtension = 72;
    profile.ruvoCapacity = 40;
    Player& player = CreatePlayer();
    player.UpdateItems(player.AdjustItemQuantity(
        {{smallExtension, RuvoCapacity, 5}, {largeExtension, RuvoCapacity, 10}}));
    EXPECT_EQ(player.MaxCharacterCapacity(), 40 + 5 + 10);
}

// Creatures and teams

TEST_F(PlayerTest, LeaderDeterminesDefaultCreature) {
    EXPECT_EQ(CreatePlayer().DefaultPetID(), 2) << "the species of creature b";
}

TEST_F(PlayerTest, DefaultCreatureWithoutLeaderIsFirstSpecies) {
    profile.teams.clear();
    EXPECT_EQ(CreatePlayer().DefaultPetID(), 1);
}

TEST_F(PlayerTest, FirstTeamDeterminesScore) {
    EXPECT_GT(CreatePlayer().TeamScore(), 0);
    profile.teams.clear();
    EXPECT_EQ(CreatePlayer().TeamScore(), 0);
}

TEST_F(PlayerTest, TeamMemberOnMarketIsUnavailable) {
    const Player& player = CreatePlayer();
    EXPECT_TRUE(player.isAvailable("b"));
    player.Ruvos().getRuvo("b")->SetStatus(RuvoStatus::kLocateAuctions);
    EXPECT_FALSE(player.isAvailable("b"));
}

TEST_F(PlayerTest, SendsAllTeams) {
    C2STeamEdit sent;
    Service<ServerLink>().sendMessage = [&](InnerGamePacketType, const MessageBody& body) {
        sent = Decode<C2STeamEdit>(body);
    };
    CreatePlayer().SendTeams();
    ASSERT_TRUE(sent.team);
    ASSERT_THAT(*sent.team, SizeIs(5)) << "the request should include empty teams";
    EXPECT_THAT(*sent.team->front().creatureUids, ElementsAre("b", "a", ""));
}

TEST_F(PlayerTest, SavedTeamsReplaceCurrentOnes) {
    constexpr int32_t firstTeam = 0, emptyTeam = 2;
    TeamManager& teams = CreatePlayer().Teams();
    SavedTeams::SaveAllTeam(teams);
    teams.UpdateTeamMember(firstTeam, /*slot=*/1, "");
    teams.UpdateTeamMember(emptyTeam, /*slot=*/0, "a");

    SavedTeams::LoadAllTeam(teams);
    EXPECT_THAT(teams.GetTeam(firstTeam)->GetMembers(), ElementsAre("b", "a", ""));
    EXPECT_EQ(teams.GetTeam(emptyTeam)->GetMembersCount(), 0);
}

TEST_F(PlayerTest, SavedTeamsHaveFixedKeys) {
    SavedTeams::SaveAllTeam(CreatePlayer().Teams());
    EXPECT_EQ(Service<host::Preferences>().GetString("team0m1"), "a")
        << "the key of the second member of the first team should stay the same";
}

// Other properties

TEST_F(PlayerTest, FirstCaptureCountsOncePerDay) {
    profile.firstWinCapture = -1;
    Player& player = CreatePlayer();
    EXPECT_TRUE(player.IsFirstWinCapture());
    player.ChangeFirstWinTime();
    EXPECT_FALSE(player.IsFirstWinCapture());
}

TEST_F(PlayerTest, DungeonIsResumedWithSameTeam) {
    profile.resumeDungeonTeam = 2;
    EXPECT_EQ(CreatePlayer().ResumeDungeonTeam(), 2);
}

TEST_F(PlayerTest, IsRenamedAfterServerConfirmation) {
    std::vector<InnerGamePacketType> sentRequests;
    Service<ServerLink>().sendMessage = [&](InnerGamePacketType type, const MessageBody&) {
        sentRequests.push_back(type);
    };
    Player& player = CreatePlayer();
    player.SendChangeNameRequest("Mo");
    EXPECT_THAT(sentRequests, ElementsAre(InnerGamePacketType::kAccountChangeName));
    EXPECT_EQ(player.Alias(), "");
    player.ConfirmChangeName();
    EXPECT_EQ(player.Alias(), "Mo");
}

// Friends

std::shared_ptr<Friend> MakeFriend(const std::string& uid,
                                   Friend::FriendRelationShip relationship = kRelationAcept) {
    ProfileValues card;
    card.uniqueId = uid;
    card.alias = uid + "!";
    card.defaultPetId = 2;
    card.trophies = 7;
    return std::make_shared<Friend>(card, relationship, false);
}

/// A fixture that records the reported relationships, by player.
struct Friends : testing::Test {
    host::Application app;
    FriendsManager friends;
    std::vector<std::pair<std::string, Friend::FriendRelationShip>> reported;
    const Subscription subscription =
        friends.OnFriendsChanged.Subscribe([this](const FriendList& list) {
            for (const auto& one : list)
                reported.emplace_back(one->UniqueIdentitifer(), one->RelationShip());
        });
};

TEST_F(Friends, AreCountedOnceAccepted) {
    friends.addFriends({MakeFriend("friend", kRelationAcept), MakeFriend("new", kRelationWaiting)});
    EXPECT_EQ(friends.GetCount(), 1);
    friends.updateFriends({MakeFriend("new", kRelationAcept)});
    EXPECT_EQ(friends.GetCount(), 2);
}

TEST_F(Friends, AreReportedOnceAccepted) {
    friends.addFriends({MakeFriend("new", kRelationWaiting)});
    EXPECT_THAT(reported, IsEmpty());
    friends.updateFriends({MakeFriend("new", kRelationAcept)});
    EXPECT_THAT(reported, ElementsAre(Pair("new", kRelationAcept)));
}

TEST_F(Friends, AreReportedAsRemoved) {
    friends.addFriends({MakeFriend("former", kRelationAcept)});
    friends.updateFriends({MakeFriend("former", kRelationUnknown)});
    EXPECT_THAT(reported, ElementsAre(Pair("former", kRelationRemoved)));
}

TEST_F(Friends, BecomeStrangersWhenRemoved) {
    friends.addFriends({MakeFriend("former", kRelationAcept)});
    const auto formerFriend = friends.getFriendProfile("former");
    friends.updateFriends({MakeFriend("former", kRelationUnknown)});
    EXPECT_EQ(formerFriend->RelationShip(), kRelationUnknown);
}

TEST_F(Friends, IncludeStrangersFromServer) {
    friends.updateFriends({MakeFriend("stranger", kRelationUnknown)});
    EXPECT_THAT(reported, ElementsAre(Pair("stranger", kRelationUnknown)));
    EXPECT_TRUE(friends.hasFriendId("stranger"));
}

// Cached data

std::shared_ptr<Mail> MakeMail(const std::string& id) {
    auto mail = std::make_shared<Mail>();
    mail->id = id;
    return mail;
}

TEST_F(PlayerTest, CachedProfilesSurviveRestart) {
    const auto original = MakeFriend("f");
    Service<PlayerProfileCacheDatabase>().add(original);
    const auto restored = PlayerProfileCacheDatabase().get("f");
    ASSERT_TRUE(restored);
    EXPECT_EQ(restored->Alias(), original->Alias());
    EXPECT_EQ(restored->DefaultPetID(), original->DefaultPetID());
    EXPECT_EQ(restored->Trophies(), original->Trophies());
}

TEST_F(PlayerTest, CachedProfilesAreListedInFixedFormat) {
    Service<PlayerProfileCacheDatabase>().add({MakeFriend("f"), MakeFriend("g")});
    EXPECT_EQ(Service<host::Preferences>().GetString("pcache:keys"), "f:g:");
}

TEST_F(PlayerTest, OnlyFirstGiftOfMailIsCached) {
    const auto mail = MakeMail("1");
    mail->gift = {{Def::LpPotion, {}, 2}, {Def::LpPotionLarge, {}, 1}};
    MailCacheManager().add(mail);
    const auto cachedMail = MailCacheManager().get("1");
    ASSERT_TRUE(cachedMail);
    ASSERT_THAT(cachedMail->gift, SizeIs(1));
    EXPECT_EQ(cachedMail->gift[0].id, Def::LpPotion);
    EXPECT_EQ(cachedMail->gift[0].quantity, 2);
}

TEST_F(PlayerTest, DamagedMailDoesNotAffectOthers) {
    for (const char* id : {"1", "2", "3"}) MailCacheManager().add(MakeMail(id));
    Service<host::Preferences>().SetString("mail:data:2", "{broken");
    const Log::Capture log;
    MailCacheManager mails;
    EXPECT_EQ(log.Count("stored mail"), 1);
    EXPECT_TRUE(mails.get("1"));
    EXPECT_FALSE(mails.get("2"));
    EXPECT_TRUE(mails.get("3"));
}

// Signing in

struct Profiles : PlayerTest {
    ProfileManager& profiles = Service<ProfileManager>();
};

TEST_F(Profiles, HavePlayerOnlyAfterFirstLogin) {
    EXPECT_THROW(profiles.Me(), std::logic_error);
    profiles.createMe(profile);
    EXPECT_EQ(profiles.Me().UniqueIdentitifer(), "me");
    EXPECT_TRUE(profiles.IsSignedIn());
}

TEST_F(Profiles, StopRequestingPasswordAfterLogin) {
    profiles.requestOTP = true;
    profiles.createMe(profile);
    EXPECT_FALSE(profiles.requestOTP);
}

TEST_F(Profiles, ForgetCreaturesAfterLogout) {
    profiles.createMe(profile);
    profiles.clear();
    EXPECT_FALSE(profiles.IsSignedIn());
    EXPECT_EQ(profiles.Me().Ruvos().GetCount(), 0);
}

TEST_F(Profiles, RememberLoginAfterLogout) {
    profiles.createMe(profile);
    profiles.clear();
    const ProfileManager afterRestart;
    EXPECT_EQ(afterRestart.UniqueIdentifier(), "me");
}

TEST_F(Profiles, ReportChangeOfAccount) {
    int changeCount = 0;
    const Subscription listener = profiles.OnAccountChanged.Subscribe([&] { ++changeCount; });
    profiles.createMe(profile);
    profiles.createMe(profile);
    EXPECT_EQ(changeCount, 1) << "the same account has signed in again";
    profile.uuid = "other";
    profiles.createMe(profile);
    EXPECT_EQ(changeCount, 2);
}

/// A fixture in which the device stores data for the account "me": the profile of the friend "f",
/// the mail "1", the selected team, a boost and the volume.
struct LocalDataTest : PlayerTest {
    LocalDataTest() {
        SignInAs("me");
        Service<PlayerProfileCacheDatabase>().add(MakeFriend("f"));
        MailCacheManager().add(MakeMail("1"));
        localData.BattleSelectTeamIdx = selectedTeam;
        localData.ActiveDoubleExpMoney = true;
        localData.BgmVolume = selectedVolume;
    }
    void SignInAs(const std::string& id) {
        profile.uuid = id;
        Service<ProfileManager>().createMe(profile);
    }

    static constexpr int32_t selectedTeam = 3;
    static constexpr float selectedVolume = 0.5f;
    LocalDataMgr& localData = LocalDataMgr::Instance();
};

TEST_F(LocalDataTest, SameAccountKeepsItsData) {
    SignInAs("me");
    EXPECT_TRUE(Service<PlayerProfileCacheDatabase>().get("f"));
}

TEST_F(LocalDataTest, OtherAccountSharesOnlyVolume) {
    SignInAs("other");
    EXPECT_FALSE(PlayerProfileCacheDatabase().get("f"));
    EXPECT_THAT(MailCacheManager().getCachedList(), IsEmpty());
    EXPECT_EQ(localData.BattleSelectTeamIdx, 0);
    EXPECT_FALSE(localData.ActiveDoubleExpMoney);
    EXPECT_EQ(localData.BgmVolume, selectedVolume);
}

TEST_F(LocalDataTest, ReturningAccountFindsItsData) {
    SignInAs("other");
    MailCacheManager().add(MakeMail("2"));
    SignInAs("me");
    EXPECT_TRUE(MailCacheManager().get("1"));
    EXPECT_FALSE(MailCacheManager().get("2"));
    EXPECT_EQ(localData.BattleSelectTeamIdx, selectedTeam);
}

}  // namespace
}  // namespace ruvo
