#include <gmock/gmock.h>

#include "base/Json.h"
#include "base/Log.h"
#include "connection/model/answers/AllianceAnswers.h"
#include "connection/model/answers/BattleAnswers.h"
#include "connection/model/answers/CreatureAnswers.h"
#include "connection/model/answers/MarketAnswers.h"
#include "connection/model/answers/NetBSONParser.h"
#include "connection/model/answers/ReadMessage.h"
#include "connection/model/answers/SocialAnswers.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/StaticDataContainer.h"
#include "host/Application.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"
#include "social/model/FriendsManager.h"

namespace ruvo {
namespace {

using namespace NetBSONParser;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

/// A fixture for the conversion of records from the server. The species with the ID 1 reaches level
/// 2 with 100 experience.
struct ResponseParsing : testing::Test {
    ResponseParsing() {
        Service<StaticDataContainer>().Load(ParseJson(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1, "baseHp": 60, "bodySize": 2}],
            "exp1": [0, 100],
            "itemData": [{}, {"_id": 1, "_category": 1}, {"_id": 2, "_category": 3},
                         {"_id": 3, "_category": 4}, {"_id": 4, "_category": 10}],
            "quests": [{}, {"Id": 1}],
            "allianceSkillData": [{}, {"type": 1}, {"type": 2}, {"type": 3}]
        })",
                                                      "test"));
    }

    static MPRuvoStruct MakeCreature(const std::string& uid = "creature", int32_t species = 1) {
        MPRuvoStruct creature;
        creature.uid = uid;
        creature.id = species;
        return creature;
    }
    static MPRuvoSnapshot MakePartner(const std::string& uid = "partner") {
        MPRuvoSnapshot partner;
        partner.uid = uid;
        partner.id = 1;
        return partner;
    }
    static MPItemInstance MakeItem(int32_t id, int32_t quantity = 1) {
        MPItemInstance item;
        item.itemType = id;
        item.itemquantity = quantity;
        return item;
    }

    static constexpr int32_t unknownSpecies = 9;
    static constexpr int32_t coins = 1, breedingPartner = 2, egg = 3, shield = 4, unknownItem = 99;

    host::Application app;
};

// Creatures and items

TEST_F(ResponseParsing, CreatureIsParsed) {
    MPRuvoStruct record = MakeCreature("c");
    record.exp = 100;
    record.attackShift = 10;
    record.defenseShift = 20;
    record.abilityAttackShift = 30;
    record.lifePoint = 3;
    record.hatchTime = 1500;
    record.lastStatus = RuvoStatus::kLocateAuctions;

    const auto creature = ParseRuvo(record);
    EXPECT_EQ(creature->UID(), "c");
    EXPECT_EQ(creature->Level(), 2);
    EXPECT_EQ(creature->RuvoUV(),
              (RuvoShiftValue{.fvAttack = 10, .fvDefense = 20, .fvAbilityAttack = 30}));
    EXPECT_EQ(creature->LP(), 3);
    EXPECT_EQ(creature->HatchTimeStamp(), 1500);
    EXPECT_EQ(creature->Status(), RuvoStatus::kLocateAuctions);
}

TEST_F(ResponseParsing, SkillsOfCreatureAreSorted) {
    MPRuvoStruct record = MakeCreature();
    record.skillIds = {12, 3, 7};
    EXPECT_THAT(ParseRuvo(record)->SkillList(), ElementsAre(3, 7, 12));
}

TEST_F(ResponseParsing, BreedingPartnerHasOneLifePointAndNoHatchTime) {
    MPRuvoSnapshot record = MakePartner();
    record.hatchTime = 1500;
    const auto partner = ParseRuvoSnapShot(record);
    EXPECT_EQ(partner->LP(), 1);
    EXPECT_EQ(partner->HatchTimeStamp(), -1);
}

TEST_F(ResponseParsing, EggFromTutorialIsAddedToCreatures) {
    MPCouplePopupTutorialStruct record;
    record.ruvos = {MakeCreature("parent")};
    record.offspring = MakeCreature("egg");
    EXPECT_THAT(S2CPetAdvCoupleTutorialResponse::Parse(record).ruvoList, SizeIs(2));
}

TEST_F(ResponseParsing, BreedingPartnerIsItemWithCreature) {
    MPItemInstance record = MakeItem(breedingPartner);
    record.eggData = MakePartner("p");
    EXPECT_EQ(ParseItem(record).extra->UID(), "p");
}

TEST_F(ResponseParsing, EggIsItemWithCreature) {
    MPItemInstance record = MakeItem(egg);
    record.eggData2 = MakeCreature("e");
    EXPECT_EQ(ParseItem(record).extra->UID(), "e");
}

TEST_F(ResponseParsing, EggWithoutCreatureIsRejected) {
    MPItemInstance record = MakeItem(egg);
    record.eggData = MakePartner();
    EXPECT_THROW(ParseItem(record), MalformedDataError);
}

TEST_F(ResponseParsing, OtherItemsHaveNoCreature) {
    MPItemInstance record = MakeItem(shield);
    record.eggData = MakePartner();
    record.eggData2 = MakeCreature();
    EXPECT_EQ(ParseItem(record).category, Def::ItemCategory::Shield);
    EXPECT_FALSE(ParseItem(record).extra);
}

TEST_F(ResponseParsing, OneInvalidCreatureRejectsWholeMessage) {
    MPRuvoStatusUpdateStruct record;
    record.data = {MakeCreature(), std::nullopt};
    EXPECT_THROW(S2CRuvoStatusUpdateResponse::Parse(record), MalformedDataError);
    record.data = {MakeCreature(), MakeCreature("stranger", unknownSpecies)};
    EXPECT_THROW(S2CRuvoStatusUpdateResponse::Parse(record), std::out_of_range);
}

TEST_F(ResponseParsing, OneUnknownItemRejectsWholeMessage) {
    MPClaimQuestData record;
    record.items = {MakeItem(coins), MakeItem(unknownItem)};
    EXPECT_THROW(S2CQuestClaimRewardResponse::Parse(record), std::out_of_range);
}

TEST_F(ResponseParsing, ServerMayOmitEmptyLists) {
    EXPECT_THAT(S2CFinishDungeonResponse::Parse({}).exps, IsEmpty());
    EXPECT_THAT(S2CBattleResultResponse::Parse({}).rewards, IsEmpty());
    EXPECT_THAT(S2CPlayerRankingResponse::Parse({}).datas, IsEmpty());
    EXPECT_THAT(S2CSPRankingClaimResponse::Parse({}).items, IsEmpty());
    EXPECT_THAT(S2CQuestClaimRewardResponse::Parse({}).items, IsEmpty());
    EXPECT_THAT(S2CQuestStatusUpdate::Parse({}).quests, IsEmpty());
    EXPECT_THAT(S2CShopBuyItemResponse::Parse({}).items, IsEmpty());
    EXPECT_THAT(S2CRuvoStatusUpdateResponse::Parse({}).ruvos, IsEmpty());
    EXPECT_THAT(ParseRuvo(MakeCreature())->SkillList(), IsEmpty());
}

TEST_F(ResponseParsing, RescueSearchMayHaveNilAsResponse) {
    const MessageBody nil = Encode(std::optional<MPResqueRivalDataList>());
    EXPECT_THAT(ReadMessage<S2CSearchResqueResponse>(nil).rival, IsEmpty());
}

// Alliances

/// A fixture with a valid alliance record.
struct AllianceParsing : ResponseParsing {
    AllianceParsing() {
        MPAllianceProfileMemberStruct leader;
        leader.uid = "leader";
        leader.role = static_cast<int32_t>(AllianceRole::kALeader);
        record.members = {leader};
        record.badge.emplace();
    }

    MPAllianceInfo record;
};

TEST_F(AllianceParsing, MembersHaveRoles) {
    const auto alliance = ParseAllianceInfo(record);
    const auto* const leader = alliance->member.Find("leader");
    ASSERT_TRUE(leader);
    EXPECT_EQ((*leader)->Role(), AllianceRole::kALeader);
}

TEST_F(AllianceParsing, MembersAreCounted) {
    record.membercount = 30;
    EXPECT_EQ(ParseAllianceInfo(record)->membercount, 1) << "only one member is listed";
}

TEST_F(AllianceParsing, SkillsWithoutDonationsAreAdded) {
    record.skillids = {{.id = 2, .exp = 50}};
    const auto skills = ParseAllianceInfo(record)->skills;
    EXPECT_EQ(skills.Count(), 3u);
    EXPECT_EQ(skills.Find(2)->exp, 50);
}

TEST_F(AllianceParsing, MissingAndNegativeNumbersOfBadgeBecomeZero) {
    record.badge = {3, -4};
    EXPECT_THAT(ParseAllianceInfo(record)->icon, ElementsAre(3, 0, 0, 0, 0, 0));
}

TEST_F(AllianceParsing, PlayerCannotBeMemberTwice) {
    record.members->push_back(record.members->front());
    EXPECT_THROW(ParseAllianceInfo(record), MalformedDataError);
}

TEST_F(AllianceParsing, MembersAreRequired) {
    record.members.reset();
    EXPECT_THROW(ParseAllianceInfo(record), MalformedDataError);
}

/// Returns the alliance that a player joins with this role, if any.
std::shared_ptr<SimpleAllianceInfo> ParseJoinedAlliance(AllianceRole role,
                                                        const AllianceInfoUnion& alliance) {
    return S2CAllianceJoinResponse::Parse({static_cast<int32_t>(role), alliance}).allianceInfo;
}

TEST_F(AllianceParsing, ApplicantsNeedOnlySummary) {
    MPSimpleAllianceInfoStruct summary;
    summary.badge.emplace();
    EXPECT_TRUE(ParseJoinedAlliance(AllianceRole::kAInReivew, summary));
    EXPECT_THROW(ParseJoinedAlliance(AllianceRole::kAMember, summary), MalformedDataError);
}

TEST_F(AllianceParsing, ServerMayOmitJoinedAlliance) {
    EXPECT_FALSE(ParseJoinedAlliance(AllianceRole::kAInReivew, std::nullopt));
}

TEST_F(AllianceParsing, NobodyJoinsAsCoLeader) {
    EXPECT_TRUE(ParseJoinedAlliance(AllianceRole::kAMember, record));
    EXPECT_FALSE(ParseJoinedAlliance(AllianceRole::kACoLeader, record));
}

// Battles

/// A fixture with a record of one enemy.
struct BattleParsing : ResponseParsing {
    BattleParsing() { enemy.enermy.id = 1; }
    MPBattleData enemy;
};

TEST_F(BattleParsing, EnemyHasIdAndBodySizeOfItsSpecies) {
    const Character character = ParseEnemy(enemy.enermy);
    EXPECT_EQ(character.uid, "1");
    EXPECT_EQ(character.bodySize, Def::Bodysize::L);
}

TEST_F(BattleParsing, OnlyDuelsUseCostOfEnemies) {
    enemy.cost = 2;
    MPBattleInitStruct duel;
    duel.rivalteam = {enemy};
    EXPECT_EQ(S2CBattleInit::Parse(duel).response.enermyData.at(0).cost, 2);
    MPEnterDungeonStruct dungeon;
    dungeon.rivalteam = {enemy};
    EXPECT_EQ(S2CEnterDungeonResponse::Parse(dungeon).response.enermyData.at(0).cost, 0);
}

TEST_F(BattleParsing, EnemiesAreRequired) {
    MPEnterDungeonStruct dungeon;
    dungeon.rivalteam.emplace();
    EXPECT_THROW(S2CEnterDungeonResponse::Parse(dungeon), MalformedDataError);
}

AIStageSetting ParseAIWithRange(const std::vector<float>& range) {
    MPAIActionPeriodStruct period;
    period.ranges.values = range;
    MPAIStruct ai;
    ai.actionPeriods = {period};
    return ParseAIStageSetting(ai);
}

TEST(AIParsing, RangeNeedsTwoValues) {
    const AIStageSetting setting = ParseAIWithRange({0.5f, 1.5f, 9});
    EXPECT_EQ(setting.aiActionSequence.at(0).actionDurationOffset.range, (Vector2{0.5f, 1.5f}));
    EXPECT_THROW(ParseAIWithRange({0.5f}), MalformedDataError);
}

TEST(AIParsing, ActionLimitHasDefault) {
    EXPECT_EQ(ParseAIStageSetting({}).maxNumOfAction, 6);
}

// Unfinished eggs

/// A fixture with a record of an egg.
struct UnfinishedEggParsing : testing::Test {
    UnfinishedEggParsing() { record.inheritUV.emplace(); }
    void Inherit(int32_t attribute, int32_t parent) {
        record.inheritUV->push_back(
            MPLastCoupleRecordInheritUV{.type = attribute, .parent = parent});
    }

    /// Adds the attributes without which an egg is ignored.
    void InheritFromBothParents() {
        Inherit(magic, rightParent);
        Inherit(defence, leftParent);
    }

    // The server's IDs
    static constexpr int32_t attack = 1, defence = 2, magic = 3;
    static constexpr int32_t leftParent = 0, rightParent = 1, unknownParent = 2;
    // The game's names of the same attributes
    static constexpr auto parsedDefence = Def::RuvoAttributeType::PR;
    static constexpr auto parsedMagic = Def::RuvoAttributeType::AP;

    MPLastCoupleRecord record;
};

TEST_F(UnfinishedEggParsing, EggInheritsOneAttributeFromEachParent) {
    Inherit(magic, rightParent);
    Inherit(defence, leftParent);
    const auto parsed = ParseMPLastCoupleRecord(record);
    ASSERT_TRUE(parsed);
    EXPECT_EQ(parsed->inheritedAttributes.left, parsedDefence);
    EXPECT_EQ(parsed->inheritedAttributes.right, parsedMagic);
}

TEST_F(UnfinishedEggParsing, AttributeFromUnknownParentIsIgnored) {
    InheritFromBothParents();
    Inherit(attack, unknownParent);
    const auto parsed = ParseMPLastCoupleRecord(record);
    ASSERT_TRUE(parsed);
    EXPECT_EQ(parsed->inheritedAttributes.left, parsedDefence);
    EXPECT_EQ(parsed->inheritedAttributes.right, parsedMagic);
}

TEST_F(UnfinishedEggParsing, EggWithAttributeOfOnlyOneParentIsIgnored) {
    const Log::Capture expectedWarning;
    Inherit(magic, rightParent);
    EXPECT_EQ(ParseMPLastCoupleRecord(record), std::nullopt);
}

TEST_F(UnfinishedEggParsing, UnknownLockedAttributesBecomeHP) {
    InheritFromBothParents();
    constexpr int32_t tooLarge = 5, negative = -1;
    record.keepUVs = {defence, magic, tooLarge, negative};
    const auto parsed = ParseMPLastCoupleRecord(record);
    ASSERT_TRUE(parsed);
    constexpr auto hp = Def::RuvoAttributeType::HP;
    EXPECT_THAT(parsed->keepUVs, ElementsAre(parsedDefence, parsedMagic, hp, hp));
}

// Quests

constexpr MPQuestData MakeQuest(int32_t id, int32_t endTime = 0) {
    return {.id = id, .endTime = endTime};
}

TEST_F(ResponseParsing, QuestsBelongToTheirGroup) {
    MPQuestStatusUpdateData record;
    record.clear = {{.groupId = 31, .detail = {{MakeQuest(1)}}}};
    record.open = {{.groupId = 32, .detail = {{MakeQuest(1)}}}};
    const auto quests = S2CQuestStatusUpdate::Parse(record).quests;
    ASSERT_THAT(quests, SizeIs(2));
    EXPECT_EQ(quests[0].catagroy, 31);
    EXPECT_EQ(quests[1].catagroy, 32);
}

TEST_F(ResponseParsing, UnknownQuestIsSkipped) {
    constexpr int32_t unknownQuest = 77;
    EXPECT_THAT(ParseQuestDataEvents({{.detail = {{MakeQuest(1), MakeQuest(unknownQuest)}}}}),
                SizeIs(1));
}

TEST_F(ResponseParsing, QuestMayEndBefore1970) {
    const auto quests = ParseQuestDataEvents({{.detail = {{MakeQuest(1, /*endTime=*/-1)}}}});
    ASSERT_THAT(quests, SizeIs(1));
    EXPECT_EQ(quests[0].endTime.ticks, DateTime::unixEpochTicks - TimeSpan::ticksPerSecond);
}

// Teams

std::vector<std::string> ParseTeamMembers(const std::vector<NullableText>& uids) {
    MPTeamStruct record;
    record.uids = uids;
    const Team::Members members = ParseTeam(record, 0).GetMembers();
    return {members.begin(), members.end()};
}

TEST(TeamParsing, SixteenZerosAreEmptySlot) {
    EXPECT_THAT(ParseTeamMembers({"0000000000000000", "000000000000001", std::nullopt}),
                ElementsAre("", "000000000000001", ""));
}

TEST(TeamParsing, FourthMemberIsIgnored) {
    EXPECT_THAT(ParseTeamMembers({"a", "b", "c", "d"}), ElementsAre("a", "b", "c"));
}

// The player's profile

/// A fixture with the profile of a player who owns nothing.
struct ProfileParsing : ResponseParsing {
    ProfileParsing() {
        record.uuid = "me";
        record.ruvos.emplace();
        record.onceRuvos.emplace();
        record.teams.emplace();
        record.inventory.emplace();
        record.friends.emplace();
        record.mails.emplace();
        record.myAuctionItems.emplace();
        record.completedDungeons.emplace();
        record.questEvent.emplace();
        record.rankingHistory.emplace();
    }
    Player& SignIn() {
        auto& profiles = Service<ProfileManager>();
        profiles.createMe(NetProfile::Parse(record));
        return profiles.Me();
    }

    MPProfile record;
};

TEST_F(ProfileParsing, PlayerHasBalances) {
    record.money = 5;
    record.gems = 6;
    const Player& me = SignIn();
    EXPECT_EQ(me.Money(), 5);
    EXPECT_EQ(me.Gems(), 6);
}

TEST_F(ProfileParsing, PlayerHasCreaturesAndItems) {
    record.ruvos = {MakeCreature("c")};
    record.onceRuvos = {MakePartner("p")};
    record.inventory = {MakeItem(shield, /*quantity=*/2)};
    Player& me = SignIn();
    EXPECT_TRUE(me.Ruvos().hasRuvo("c"));
    EXPECT_TRUE(me.OnceRuvos().hasRuvo("p"));
    EXPECT_EQ(me.GetQuantity(shield), 2);
}

TEST_F(ProfileParsing, NameHasOnlyOneLine) {
    record.alias = "Mo\n";
    EXPECT_EQ(SignIn().Alias(), "Mo ");
}

TEST_F(ProfileParsing, FirstMemberOfFirstTeamIsLeader) {
    record.ruvos = {MakeCreature("a"), MakeCreature("b")};
    record.teams = {{"Team", {{"b", "a"}}}};
    const Player& me = SignIn();
    EXPECT_EQ(me.GetLeader(), me.Ruvos().getRuvo("b"));
}

TEST_F(ProfileParsing, FirstCaptureIsAvailableAfterStoredTime) {
    record.serverTimeStamp = 1'800'000'000;
    record.firstWinCapture = record.serverTimeStamp - 1;
    EXPECT_TRUE(SignIn().IsFirstWinCapture());
    record.firstWinCapture = record.serverTimeStamp + 1;
    EXPECT_FALSE(SignIn().IsFirstWinCapture());
}

TEST_F(ProfileParsing, UnknownCreatureIsSkipped) {
    record.ruvos = {MakeCreature("stranger", unknownSpecies), MakeCreature("known")};
    const Player& me = SignIn();
    EXPECT_EQ(me.Ruvos().GetCount(), 1);
    EXPECT_TRUE(me.Ruvos().hasRuvo("known"));
}

TEST_F(ProfileParsing, UnknownItemIsSkipped) {
    record.inventory = {MakeItem(unknownItem), MakeItem(shield)};
    const NetProfile profile = NetProfile::Parse(record);
    ASSERT_THAT(profile.inventory, SizeIs(1));
    EXPECT_EQ(profile.inventory[0].id, shield);
}

TEST_F(ProfileParsing, UnknownGiftInMailIsSkipped) {
    MPMail mail;
    mail.items = {MakeItem(unknownItem), MakeItem(coins)};
    record.mails = {mail};
    const auto gifts = NetProfile::Parse(record).mails.at(0)->gift;
    ASSERT_THAT(gifts, SizeIs(1));
    EXPECT_EQ(gifts[0].id, coins);
}

TEST_F(ProfileParsing, NegativeBalancesBecomeZero) {
    record.money = record.gems = record.exp = record.trophies = INT32_MIN;
    const Player& me = SignIn();
    EXPECT_EQ(me.Money(), 0);
    EXPECT_EQ(me.Gems(), 0);
    EXPECT_EQ(me.Exp(), 0);
    EXPECT_EQ(me.Trophies(), 0);
}

TEST_F(ResponseParsing, NegativeExperienceOfCreatureBecomesZero) {
    MPRuvoStruct record = MakeCreature();
    record.exp = INT32_MIN;
    EXPECT_EQ(ParseRuvo(record)->Exp(), 0);
}

TEST_F(ProfileParsing, ListsAreRequired) {
    record.friends.reset();
    EXPECT_THROW(NetProfile::Parse(record), MalformedDataError);
}

TEST_F(ProfileParsing, InvitationFromStrangerHasNoRival) {
    MPFriendStruct friendRecord;
    friendRecord.uuid = "friend";
    record.friends = {friendRecord};
    const auto rival = SignIn().Friends().getFriendProfile("friend");
    ASSERT_TRUE(rival);
    EXPECT_EQ(S2CLobbyInvitationResponse::Parse({"friend"}).response.rival, rival);
    EXPECT_EQ(S2CLobbyInvitationResponse::Parse({"stranger"}).response.rival, nullptr);
}

// The player's alliance

struct OwnAllianceParsing : ProfileParsing {
    NetProfile ParseWithRole(AllianceRole role) {
        record.allianceRole = static_cast<int32_t>(role);
        return NetProfile::Parse(record);
    }
    static MPAllianceInfo MakeAlliance() {
        MPAllianceInfo alliance;
        alliance.badge.emplace();
        alliance.members.emplace();
        return alliance;
    }
};

TEST_F(OwnAllianceParsing, MemberHasAlliance) {
    record.allianceInfo = MakeAlliance();
    const NetProfile profile = ParseWithRole(AllianceRole::kACoLeader);
    EXPECT_TRUE(profile.allianceInfo);
    EXPECT_EQ(profile.allianceRole, AllianceRole::kACoLeader);
}

TEST_F(OwnAllianceParsing, MemberWithoutAllianceLosesRole) {
    EXPECT_EQ(ParseWithRole(AllianceRole::kACoLeader).allianceRole, AllianceRole::kAUnknown);
}

TEST_F(OwnAllianceParsing, PlayerWithoutRoleHasNoAlliance) {
    record.allianceInfo = MakeAlliance();
    EXPECT_FALSE(ParseWithRole(AllianceRole::kAUnknown).allianceInfo);
}

}  // namespace
}  // namespace ruvo
