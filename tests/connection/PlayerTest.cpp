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

struct PlayerTest : testing::Test {
    PlayerTest() {
        Service<StaticDataContainer>().Load(ParseJson(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1, "baseHp": 60}, {"id": 2, "exp": 1}],
            "exp1": [0, 100], "kxp": [0, 50, 200],
            "gmSettings": [{"key": "AggressionDailyLimit", "value": 5}]
        })",
                                                      "players"));
        profile.uuid = "me";
        profile.money = 100;
        profile.gems = 10;
        profile.ruvos = {MakeCreature("a"), MakeCreature("b", 2)};
        Team firstTeam(0);
        firstTeam.UpdateMember({"b", "a"});
        profile.teams = {firstTeam};
    }

    static std::shared_ptr<Ruvo> MakeCreature(const std::string& uid, int32_t species = 1) {
        RuvoValues values;
        values.id = species;
        values.lifePoint = 3;
        return std::make_shared<Ruvo>(uid, values);
    }
    static std::shared_ptr<Friend> MakeFriend(const std::string& uid,
                                              Friend::FriendRelationShip relation) {
        ProfileValues card;
        card.uniqueId = uid;
        card.alias = uid + "!";
        card.defaultPetId = 2;
        card.trophies = 7;
        return std::make_shared<Friend>(card, relation, false);
    }

    static std::shared_ptr<Mail> MakeMail(const std::string& id) {
        auto mail = std::make_shared<Mail>();
        mail->id = id;
        mail->gift = {{61, {}, 2}, {62, {}, 1}};
        return mail;
    }

    Subscription RecordChanges(Player& player) {
        return player.OnPlayerPropertyChanged.Subscribe(
            [this](PlayerProperty property, int32_t value) {
                changes.emplace_back(property, value);
            });
    }

    static constexpr int32_t potion = 61;
    /// For items that are identified by their category.
    static constexpr int32_t anyId = 1;

    host::Application app;
    NetProfile profile;
    std::vector<std::pair<PlayerProperty, int32_t>> changes;
};

TEST_F(PlayerTest, PaymentsBeyondBalanceAreRejected) {
    Player player(profile);
    const Subscription subscription = RecordChanges(player);
    EXPECT_FALSE(player.updateMoney(-150));
    EXPECT_FALSE(player.SetGems(-1));
    EXPECT_THAT(changes, IsEmpty());

    EXPECT_TRUE(player.updateMoney(-100));
    player.SetMoney(9);
    EXPECT_THAT(changes, ElementsAre(Pair(Coins, 0), Pair(Coins, 9)));
}

TEST_F(PlayerTest, TrophiesAndInvasionsStayInRange) {
    profile.trophies = 5;
    profile.aggressionCount = 4;
    Player player(profile);
    const Subscription subscription = RecordChanges(player);
    player.updateTrophies(-8);
    // Players can't have more than five invasions.
    player.updateAggressionCount(3);
    player.updateAggressionCount(-9);
    EXPECT_THAT(changes,
                ElementsAre(Pair(Trophies, 0), Pair(AggressionCount, 5), Pair(AggressionCount, 0)));
}

TEST_F(PlayerTest, CanPayUpToBalance) {
    const Player player(profile);
    EXPECT_TRUE(player.CanPay(100.9f, Def::CurrencyType::Coins)) << "prices are rounded down";
    EXPECT_FALSE(player.CanPay(101, Def::CurrencyType::Coins));
    EXPECT_TRUE(player.CanPay(10, Def::CurrencyType::Gem));
    EXPECT_FALSE(player.CanPay(11, Def::CurrencyType::Gem));
}

TEST_F(PlayerTest, BalancesDoNotOverflow) {
    constexpr int32_t maxBalance = std::numeric_limits<int32_t>::max();
    Player player(profile);
    player.updateMoney(maxBalance);
    EXPECT_EQ(player.Money(), maxBalance);
}

TEST_F(PlayerTest, ReportsOnlyLevelIncreases) {
    Player player(profile);
    const Subscription subscription = RecordChanges(player);
    // Level 2 needs 50 experience points.
    player.updateExp(60);
    player.SetExp(0);
    player.SetExp(10);
    EXPECT_THAT(changes, ElementsAre(Pair(Level, 2)));
    EXPECT_EQ(player.Level(), 1);
}

TEST_F(PlayerTest, ItemUpdatesSetNewTotals) {
    using enum Def::ItemCategory;
    profile.aggressionCount = 1;
    Player player(profile);
    player.UpdateItems(
        {{anyId, Coins, 250},
         {potion, LpPotion, 4},
         {potion, LpPotion, 3},
         {anyId, RuvoCapacity, 40},
         {anyId, RecoverPvP, 2},
         {anyId, Egg, 1, MakeCreature("egg")},
         {anyId, RuvoSnapshot, 1,
          std::make_shared<ruvo::RuvoSnapshot>("partner", MakeCreature("x")->Values())}});
    EXPECT_EQ(player.Money(), 250);
    EXPECT_TRUE(player.CheckItemQuantity(potion, 3));
    EXPECT_FALSE(player.CheckItemQuantity(potion, 4));
    EXPECT_EQ(player.MaxCharacterCapacity(), 40);
    EXPECT_EQ(player.AggressionCount(), 3) << "the new invasions are added to the existing ones";
    EXPECT_TRUE(player.Ruvos().hasRuvo("egg"));
    EXPECT_TRUE(player.OnceRuvos().hasRuvo("partner"));
}

TEST_F(PlayerTest, GainedItemsAreAddedToTotals) {
    using enum Def::ItemCategory;
    profile.aggressionCount = 3;
    profile.ruvoCapacity = 40;
    profile.inventory = {{potion, LpPotion, 3}};
    Player player(profile);
    constexpr int32_t smallExtension = 70, largeExtension = 72;
    player.UpdateItems(player.AdjustItemQuantity({{anyId, Coins, 50},
                                                  {potion, LpPotion, 2},
                                                  {potion, LpPotion, 5},
                                                  {anyId, RecoverPvP, 1},
                                                  {smallExtension, RuvoCapacity, 5},
                                                  {largeExtension, RuvoCapacity, 10}}));
    EXPECT_EQ(player.Money(), 150);
    EXPECT_EQ(player.GetQuantity(potion), 10);
    EXPECT_EQ(player.AggressionCount(), 4);
    EXPECT_EQ(player.MaxCharacterCapacity(), 55) << "both extensions increase the capacity";
}

TEST_F(PlayerTest, DefaultCreatureComesFromFirstTeam) {
    Player player(profile);
    EXPECT_EQ(player.DefaultPetID(), 2) << "the species of creature b";
    EXPECT_GT(player.TeamScore(), 0);
    player.clear();
    EXPECT_EQ(player.DefaultPetID(), 1);
}

TEST_F(PlayerTest, TeamMemberOnMarketIsUnavailable) {
    const Player player(profile);
    player.Ruvos().getRuvo("b")->SetStatus(RuvoStatus::kLocateAuctions);
    EXPECT_FALSE(player.isAvailable("b"));
    EXPECT_TRUE(player.isAvailable("a"));
}

TEST_F(PlayerTest, FirstCaptureCountsOncePerDay) {
    profile.firstWinCapture = -1;
    Player player(profile);
    EXPECT_TRUE(player.IsFirstWinCapture());
    player.ChangeFirstWinTime();
    EXPECT_FALSE(player.IsFirstWinCapture());
}

TEST_F(PlayerTest, DungeonIsResumedWithSameTeam) {
    profile.resumeDungeonTeam = 2;
    EXPECT_EQ(Player(profile).ResumeDungeonTeam(), 2);
}

TEST_F(PlayerTest, IsRenamedAfterServerConfirmation) {
    std::vector<InnerGamePacketType> sentRequests;
    Service<ServerLink>().sendMessage = [&](InnerGamePacketType type, const MessageBody&) {
        sentRequests.push_back(type);
    };
    Player player(profile);
    player.SendChangeNameRequest("Mo");
    EXPECT_THAT(sentRequests, ElementsAre(InnerGamePacketType::kAccountChangeName));
    EXPECT_EQ(player.Alias(), "");
    player.ConfirmChangeName();
    EXPECT_EQ(player.Alias(), "Mo");
}

TEST_F(PlayerTest, SendsAllTeams) {
    C2STeamEdit sent;
    Service<ServerLink>().sendMessage = [&](InnerGamePacketType, const MessageBody& body) {
        sent = Decode<C2STeamEdit>(body);
    };
    Player(profile).SendTeams();
    ASSERT_THAT(*sent.team, SizeIs(5)) << "this includes empty teams";
    EXPECT_THAT(*sent.team->front().creatureUids, ElementsAre("b", "a", ""));
}

TEST_F(PlayerTest, SavedTeamsCanBeRestored) {
    Player player(profile);
    SavedTeams::SaveAllTeam(player.Teams());
    EXPECT_EQ(Service<host::Preferences>().GetString("team0m1"), "a");

    constexpr int32_t firstTeam = 0;
    constexpr int32_t emptyTeam = 2;
    constexpr int32_t firstSlot = 0;
    constexpr int32_t secondSlot = 1;
    player.Teams().UpdateTeamMember(firstTeam, secondSlot, "");
    player.Teams().UpdateTeamMember(emptyTeam, firstSlot, "a");
    SavedTeams::LoadAllTeam(player.Teams());
    EXPECT_THAT(player.Teams().GetTeam(firstTeam)->GetMembers(), ElementsAre("b", "a", ""));
    EXPECT_EQ(player.Teams().GetTeam(emptyTeam)->GetMembersCount(), 0);
}

TEST_F(PlayerTest, OnlyAcceptedFriendsCount) {
    FriendsManager friends;
    friends.addFriends({MakeFriend("friend", kRelationAcept), MakeFriend("new", kRelationWaiting)});
    EXPECT_EQ(friends.GetCount(), 1);
}

TEST_F(PlayerTest, ReportsAddedAndRemovedFriends) {
    FriendsManager friends;
    friends.addFriends({MakeFriend("former", kRelationAcept), MakeFriend("new", kRelationWaiting)});
    const auto formerFriend = friends.getFriendProfile("former");
    std::vector<std::pair<std::string, Friend::FriendRelationShip>> reported;
    const Subscription listener = friends.OnFriendsChanged.Subscribe([&](const FriendList& list) {
        for (const auto& one : list)
            reported.emplace_back(one->UniqueIdentitifer(), one->RelationShip());
    });

    friends.updateFriends({MakeFriend("former", kRelationUnknown),
                           MakeFriend("stranger", kRelationUnknown),
                           MakeFriend("new", kRelationAcept)});
    EXPECT_THAT(reported,
                ElementsAre(Pair("former", kRelationRemoved), Pair("stranger", kRelationUnknown),
                            Pair("new", kRelationAcept)));
    EXPECT_EQ(formerFriend->RelationShip(), kRelationUnknown);
    EXPECT_TRUE(friends.hasFriendId("stranger"));
}

TEST_F(PlayerTest, ProfileCacheSurvivesRestart) {
    auto& profileCache = Service<PlayerProfileCacheDatabase>();
    profileCache.add(MakeFriend("f", kRelationAcept));
    profileCache.add(MakeFriend("g", kRelationAcept));
    EXPECT_EQ(Service<host::Preferences>().GetString("pcache:keys"), "f:g:");
    const auto card = PlayerProfileCacheDatabase().get("g");
    ASSERT_TRUE(card);
    EXPECT_EQ(card->Alias(), "g!");
    EXPECT_EQ(card->DefaultPetID(), 2);
    EXPECT_EQ(card->Trophies(), 7);
}

TEST_F(PlayerTest, DamagedMailDoesNotAffectOthers) {
    for (const char* id : {"1", "2", "3"}) MailCacheManager().add(MakeMail(id));
    Service<host::Preferences>().SetString("mail:data:2", "{broken");
    const Log::Capture log;
    MailCacheManager stored;
    EXPECT_EQ(log.Count("stored mail"), 1);
    EXPECT_THAT(stored.getCachedList(), SizeIs(2));
    ASSERT_TRUE(stored.get("3"));
    ASSERT_THAT(stored.get("3")->gift, SizeIs(1)) << "only the first gift is stored";
    EXPECT_EQ(stored.get("3")->gift[0].quantity, 2);
}

TEST_F(PlayerTest, SigningInEndsPasswordRequest) {
    auto& profiles = Service<ProfileManager>();
    EXPECT_THROW(profiles.Me(), std::logic_error) << "nobody has signed in";
    profiles.requestOTP = true;
    profiles.createMe(profile);
    EXPECT_TRUE(profiles.IsSignedIn());
    EXPECT_FALSE(profiles.requestOTP);
}

TEST_F(PlayerTest, LoginStaysOnDeviceAfterSigningOut) {
    auto& profiles = Service<ProfileManager>();
    profiles.createMe(profile);
    profiles.clear();
    EXPECT_FALSE(profiles.IsSignedIn());
    EXPECT_EQ(profiles.Me().Ruvos().GetCount(), 0);
    EXPECT_EQ(ProfileManager().UniqueIdentifier(), "me");
}

TEST_F(PlayerTest, ChangeOfAccountIsReported) {
    auto& profiles = Service<ProfileManager>();
    int changeCount = 0;
    const Subscription listener = profiles.OnAccountChanged.Subscribe([&] { ++changeCount; });
    profiles.createMe(profile);
    profiles.createMe(profile);
    EXPECT_EQ(changeCount, 1) << "the same account has signed in again";
    profile.uuid = "other";
    profiles.createMe(profile);
    EXPECT_EQ(changeCount, 2);
}

/// A fixture for the data that the device stores for the account "me".
struct LocalDataTest : PlayerTest {
    LocalDataTest() {
        SignInAs("me");
        Service<PlayerProfileCacheDatabase>().add(MakeFriend("f", kRelationAcept));
        MailCacheManager().add(MakeMail("1"));
        localData.BattleSelectTeamIdx = 3;
        localData.ActiveDoubleExpMoney = true;
        localData.BgmVolume = 0.5f;
    }
    void SignInAs(const std::string& id) {
        profile.uuid = id;
        Service<ProfileManager>().createMe(profile);
    }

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
    EXPECT_EQ(localData.BgmVolume, 0.5f);
}

TEST_F(LocalDataTest, ReturningAccountFindsItsData) {
    SignInAs("other");
    MailCacheManager().add(MakeMail("2"));
    SignInAs("me");
    EXPECT_TRUE(MailCacheManager().get("1"));
    EXPECT_FALSE(MailCacheManager().get("2"));
    EXPECT_EQ(localData.BattleSelectTeamIdx, 3);
}

}  // namespace
}  // namespace ruvo
