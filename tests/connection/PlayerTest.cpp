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
using testing::Pair;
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
        profile.aggressionCount = 4;
        profile.trophies = 5;
        profile.firstWinCapture = -1;
        profile.resumeDungeonTeam = 2;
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

    host::Application app;
    NetProfile profile;
    std::vector<std::pair<PlayerProperty, int32_t>> changes;
};

TEST_F(PlayerTest, BalancesNeverBecomeNegative) {
    Player player(profile);
    EXPECT_EQ(player.ResumeDungeonTeam(), 2);
    const Subscription subscription = RecordChanges(player);
    EXPECT_FALSE(player.updateMoney(-150));
    EXPECT_FALSE(player.SetGems(-1));
    EXPECT_TRUE(changes.empty());
    EXPECT_TRUE(player.updateMoney(-100));
    player.updateTrophies(-8);
    player.updateAggressionCount(3);
    player.updateAggressionCount(-9);
    player.SetMoney(9);
    EXPECT_THAT(changes, ElementsAre(Pair(Coins, 0), Pair(Trophies, 0), Pair(AggressionCount, 5),
                                     Pair(AggressionCount, 0), Pair(Coins, 9)));
    EXPECT_TRUE(player.CanPay(9.9f, Def::CurrencyType::Coins));
    EXPECT_FALSE(player.CanPay(10, Def::CurrencyType::Coins));
    player.SetGems(10);
    EXPECT_TRUE(player.CanPay(10, Def::CurrencyType::Gem));
    EXPECT_FALSE(player.CanPay(11, Def::CurrencyType::Gem));
    player.updateMoney(std::numeric_limits<int32_t>::max());
    EXPECT_EQ(player.Money(), std::numeric_limits<int32_t>::max());
}

TEST_F(PlayerTest, ReportsOnlyLevelIncreases) {
    Player player(profile);
    const Subscription subscription = RecordChanges(player);
    player.updateExp(60);
    player.SetExp(0);
    player.SetExp(10);
    EXPECT_THAT(changes, ElementsAre(Pair(Level, 2)));
    EXPECT_EQ(player.Level(), 1);
}

TEST_F(PlayerTest, AddsItemsByCategory) {
    using enum Def::ItemCategory;
    Player player(profile);
    player.SetAggressionCount(1);
    player.UpdateItems(
        {{1, Def::ItemCategory::Coins, 250},
         {61, LpPotion, 4},
         {61, LpPotion, 3},
         {70, RuvoCapacity, 40},
         {71, RecoverPvP, 2},
         {80, Egg, 1, MakeCreature("egg")},
         {81, RuvoSnapshot, 1,
          std::make_shared<ruvo::RuvoSnapshot>("partner", MakeCreature("x")->Values())}});
    EXPECT_EQ(player.Money(), 250);
    EXPECT_EQ(player.MaxCharacterCapacity(), 40);
    EXPECT_EQ(player.AggressionCount(), 3) << "the new invasions are added to the existing ones";
    EXPECT_TRUE(player.Ruvos().hasRuvo("egg"));
    EXPECT_TRUE(player.OnceRuvos().hasRuvo("partner"));
    EXPECT_TRUE(player.CheckItemQuantity(61, 3));
    EXPECT_FALSE(player.CheckItemQuantity(61, 4));

    player.UpdateItems(player.AdjustItemQuantity({{1, Def::ItemCategory::Coins, 50},
                                                  {61, LpPotion, 2},
                                                  {61, LpPotion, 5},
                                                  {71, RecoverPvP, 1},
                                                  {70, RuvoCapacity, 5},
                                                  {72, RuvoCapacity, 10}}));
    EXPECT_EQ(player.Money(), 300);
    EXPECT_EQ(player.AggressionCount(), 4);
    EXPECT_EQ(player.MaxCharacterCapacity(), 55) << "both items increase the capacity";
    EXPECT_TRUE(player.CheckItemQuantity(61, 10));
}

TEST_F(PlayerTest, DefaultCreatureComesFromFirstTeam) {
    Player player(profile);
    EXPECT_EQ(player.DefaultPetID(), 2);
    EXPECT_GT(player.TeamScore(), 0);
    player.Ruvos().getRuvo("b")->SetStatus(RuvoStatus::kLocateAuctions);
    EXPECT_FALSE(player.isAvailable("b"));
    EXPECT_TRUE(player.isAvailable("a"));
    player.clear();
    EXPECT_EQ(player.DefaultPetID(), 1);

    EXPECT_TRUE(player.IsFirstWinCapture());
    player.ChangeFirstWinTime();
    EXPECT_FALSE(player.IsFirstWinCapture());
}

TEST_F(PlayerTest, IsRenamedAfterServerConfirmation) {
    std::vector<InnerGamePacketType> sent;
    Service<ServerLink>().sendMessage = [&](InnerGamePacketType type, const MessageBody&) {
        sent.push_back(type);
    };
    Player player(profile);
    player.SendChangeNameRequest("Mo");
    auto unrelatedRequest = C2SChangeName::Build("Mo");
    unrelatedRequest.type = InnerGamePacketType::kPetSell;
    Service<ServerLink>().send(unrelatedRequest);
    EXPECT_THAT(sent, ElementsAre(InnerGamePacketType::kAccountChangeName));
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
    ASSERT_EQ(sent.team->size(), 5u);
    EXPECT_THAT(*sent.team->front().creatureUids, ElementsAre("b", "a", ""));
}

TEST_F(PlayerTest, SavesTeamsLocally) {
    Player player(profile);
    SavedTeams::SaveAllTeam(player.Teams());
    player.Teams().UpdateTeamMember(0, 1, "");
    player.Teams().UpdateTeamMember(2, 0, "a");
    SavedTeams::LoadAllTeam(player.Teams());
    EXPECT_THAT(player.Teams().GetTeam(0)->GetMembers(), ElementsAre("b", "a", ""));
    EXPECT_EQ(player.Teams().GetTeam(2)->GetMembersCount(), 0);
    EXPECT_EQ(Service<host::Preferences>().GetString("team0m1"), "a");
}

TEST_F(PlayerTest, ReportsAddedAndRemovedFriends) {
    FriendsManager friends;
    friends.addFriends({MakeFriend("f", kRelationAcept), MakeFriend("g", kRelationWaiting)});
    const auto knownFriend = friends.getFriendProfile("f");
    std::vector<Friend::FriendRelationShip> reportedRelations;
    const Subscription listener = friends.OnFriendsChanged.Subscribe([&](const FriendList& list) {
        for (const auto& one : list) reportedRelations.push_back(one->RelationShip());
    });
    EXPECT_EQ(friends.GetCount(), 1);
    friends.updateFriends({MakeFriend("f", kRelationUnknown), MakeFriend("new", kRelationUnknown),
                           MakeFriend("g", kRelationAcept)});
    EXPECT_THAT(reportedRelations, ElementsAre(kRelationRemoved, kRelationUnknown, kRelationAcept));
    EXPECT_EQ(knownFriend->RelationShip(), kRelationUnknown);
    EXPECT_TRUE(friends.hasFriendId("new"));
}

TEST_F(PlayerTest, ProfileAndMailCachesSurviveRestart) {
    Service<PlayerProfileCacheDatabase>().add(MakeFriend("f", kRelationAcept));
    Service<PlayerProfileCacheDatabase>().add(MakeFriend("g", kRelationAcept));
    auto& preferences = Service<host::Preferences>();
    EXPECT_EQ(preferences.GetString("pcache:keys"), "f:g:");
    const auto card = PlayerProfileCacheDatabase().get("g");
    ASSERT_TRUE(card);
    EXPECT_EQ(card->Alias(), "g!");
    EXPECT_EQ(card->DefaultPetID(), 2);
    EXPECT_EQ(card->Trophies(), 7);

    for (const char* id : {"1", "2", "3"}) {
        MailCacheManager().add(MakeMail(id));
    }
    preferences.SetString("mail:data:2", "{broken");
    Log::Capture log;
    MailCacheManager stored;
    EXPECT_EQ(stored.getCachedList().size(), 2u);
    EXPECT_EQ(log.Count("stored mail"), 1);
    ASSERT_TRUE(stored.get("3"));
    EXPECT_EQ(stored.get("3")->gift.size(), 1u);
    EXPECT_EQ(stored.get("3")->gift[0].quantity, 2);
}

TEST_F(PlayerTest, CanSignInAndOut) {
    auto& profiles = Service<ProfileManager>();
    EXPECT_THROW(profiles.Me(), std::logic_error);
    profiles.requestOTP = true;
    profiles.createMe(profile);
    EXPECT_TRUE(profiles.IsSignedIn());
    EXPECT_FALSE(profiles.requestOTP);
    const auto creature = profiles.Me().Ruvos().getRuvo("a");
    profiles.clear();
    EXPECT_FALSE(profiles.IsSignedIn());
    EXPECT_EQ(profiles.Me().Ruvos().GetCount(), 0);
    EXPECT_EQ(ProfileManager().UniqueIdentifier(), "me");
}

TEST_F(PlayerTest, AccountsKeepSeparateLocalData) {
    auto& profiles = Service<ProfileManager>();
    int32_t accountChangeCount = 0;
    const Subscription listener =
        profiles.OnAccountChanged.Subscribe([&] { ++accountChangeCount; });
    profiles.createMe(profile);
    Service<PlayerProfileCacheDatabase>().add(MakeFriend("f", kRelationAcept));
    MailCacheManager().add(MakeMail("1"));
    auto& localData = LocalDataMgr::Instance();
    localData.BattleSelectTeamIdx = 3;
    localData.ActiveDoubleExpMoney = true;
    localData.BgmVolume = 0.5f;
    profiles.createMe(profile);
    EXPECT_EQ(accountChangeCount, 1);
    EXPECT_TRUE(Service<PlayerProfileCacheDatabase>().get("f"));

    profile.uuid = "other";
    profiles.createMe(profile);
    EXPECT_EQ(accountChangeCount, 2);
    EXPECT_FALSE(PlayerProfileCacheDatabase().get("f"));
    EXPECT_TRUE(MailCacheManager().getCachedList().empty());
    EXPECT_EQ(localData.BattleSelectTeamIdx, 0);
    EXPECT_FALSE(localData.ActiveDoubleExpMoney);
    EXPECT_EQ(localData.BgmVolume, 0.5f);

    MailCacheManager().add(MakeMail("2"));
    profile.uuid = "me";
    profiles.createMe(profile);
    EXPECT_TRUE(MailCacheManager().get("1"));
    EXPECT_FALSE(MailCacheManager().get("2"));
    EXPECT_EQ(localData.BattleSelectTeamIdx, 3);
}

}  // namespace
}  // namespace ruvo
