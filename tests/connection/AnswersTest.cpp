#include <gmock/gmock.h>

#include "base/Json.h"
#include "base/Text.h"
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

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

/// Records that `ReadRecord` inserts in place of their names.
constexpr std::pair<const char*, const char*> sampleRecords[] = {
    {"@creature", R"({"uid": "c", "id": 1, "exp": 100, "uvad": 10, "uvpr": 20, "uvap": 30,
        "activeSkillSet": [12, 3, 7], "lp": 2, "maxlp": 3, "status": 3, "viewed": true,
        "hatchTimeStamp": 1500})"},
    {"@leader", R"({"uid": "m", "alias": "Mo", "role": 4, "donate": 9})"},
    {"@enemy", R"({"order": 1, "cost": 2, "enemy": {"pid": 1, "hp": 5, "nature": 2,
        "skilllist": [4]}})"},
    {"@ai", R"({"numOfTrigger": 3, "enforceSkill": [8],
        "actionPeriod": [{"frequency": 3, "delta": {"range": [0.5, 1.5, 9]}}]})"}};

template <class Record>
Record ReadRecord(std::string json) {
    for (const auto& [name, record] : sampleRecords) json = ReplaceAll(json, name, record);
    return ParseJsonAs<Record>(json, "record");
}

struct ResponseParsing : testing::Test {
    ResponseParsing() {
        // Items 1 to 4 are coins, a breeding partner, an egg and a shield.
        Service<StaticDataContainer>().Load(ParseJson(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1, "baseHp": 60, "bodySize": 2}],
            "exp1": [0, 100],
            "itemData": [{}, {"_id": 1, "_category": 1}, {"_id": 2, "_category": 3},
                         {"_id": 3, "_category": 4}, {"_id": 4, "_category": 10}],
            "quests": [{}, {"Id": 1}, {"Id": 2}],
            "allianceSkillData": [{}, {"type": 1}, {"type": 2}, {"type": 3}]
        })",
                                                      "answers"));
    }

    template <class Response>
    static Response ReadResponse(const std::string& json) {
        using Record = decltype(detail::GetRecordType(&Response::Parse));
        return ReadMessage<Response>(EncodeServerMessage({}, ReadRecord<Record>(json)));
    }

    host::Application app;
};

TEST_F(ResponseParsing, CreaturesAreParsed) {
    const auto egg = ReadResponse<S2CHatchBoostResponse>(R"({"gem": 5, "egg": @creature})").egg;
    EXPECT_EQ(egg->Level(), 2);
    EXPECT_EQ(egg->RuvoUV(),
              (RuvoShiftValue{.fvAttack = 10, .fvDefense = 20, .fvAbilityAttack = 30}));
    EXPECT_THAT(egg->SkillList(), ElementsAre(3, 7, 12));
    EXPECT_EQ(egg->LP(), 2);
    EXPECT_EQ(egg->HatchTimeStamp(), 1500);
    EXPECT_EQ(egg->Status(), RuvoStatus::kLocateAuctions);
}

TEST_F(ResponseParsing, BreedingPartnersHaveNoStatus) {
    const auto purchase =
        ReadResponse<S2CAuctionBuyItemResponse>(R"({"money": 7, "ruvosnapshot": @creature})");
    EXPECT_EQ(purchase.money, 7);
    EXPECT_EQ(purchase.ruvo->LP(), 1);
    EXPECT_EQ(purchase.ruvo->HatchTimeStamp(), -1);
    EXPECT_EQ(purchase.ruvo->Status(), RuvoStatus::kLocateUnknown);
}

TEST_F(ResponseParsing, TutorialEggIsAddedToCreatures) {
    const auto response = ReadResponse<S2CPetAdvCoupleTutorialResponse>(R"({"son": @creature})");
    EXPECT_THAT(response.ruvoList, SizeIs(1));
}

TEST_F(ResponseParsing, ItemsAreParsedWithTheirCreatures) {
    const auto purchase = ReadResponse<S2CShopBuyItemResponse>(
        R"({"gems": 3, "items": [{"itemtype": 2, "quantity": 1, "eggdata": @creature},
                                 {"itemtype": 3, "eggdata2": @creature},
                                 {"itemtype": 4, "eggdata": @creature, "eggdata2": @creature}]})");
    EXPECT_EQ(purchase.gems, 3);
    ASSERT_THAT(purchase.items, SizeIs(3));
    EXPECT_EQ(purchase.items[0].extra->LP(), 1);
    EXPECT_EQ(purchase.items[1].extra->UID(), "c");
    EXPECT_EQ(purchase.items[2].category, Def::ItemCategory::Shield);
    EXPECT_FALSE(purchase.items[2].extra) << "a shield has no creature";
}

TEST_F(ResponseParsing, ResponsesWithInvalidPartsAreRejected) {
    const auto readItems = [](const std::string& items) {
        ReadResponse<S2CQuestClaimRewardResponse>(R"({"items": )" + items + "}");
    };
    EXPECT_THROW(readItems(R"([{"itemtype": 3, "eggdata": @creature}])"), MalformedDataError)
        << "eggs need \"eggdata2\"";
    EXPECT_THROW(readItems(R"([{"itemtype": 1}, {"itemtype": 99}])"), std::out_of_range)
        << "there is no item 99";

    const auto readCreatures = [](const std::string& creatures) {
        ReadResponse<S2CRuvoStatusUpdateResponse>(R"({"data": )" + creatures + "}");
    };
    EXPECT_THROW(readCreatures("[@creature, null]"), MalformedDataError);
    EXPECT_THROW(readCreatures(R"([{"uid": "x", "id": 9, "activeSkillSet": []}])"),
                 std::out_of_range)
        << "there is no species 9";
}

TEST_F(ResponseParsing, ResponsesMayOmitEmptyLists) {
    EXPECT_THAT(ReadResponse<S2CFinishDungeonResponse>("{}").exps, IsEmpty());
    EXPECT_THAT(ReadResponse<S2CBattleResultResponse>("{}").rewards, IsEmpty());
    EXPECT_THAT(ReadResponse<S2CPlayerRankingResponse>("{}").datas, IsEmpty());
    EXPECT_THAT(ReadResponse<S2CSPRankingClaimResponse>("{}").items, IsEmpty());
    EXPECT_THAT(ReadResponse<S2CQuestClaimRewardResponse>("{}").items, IsEmpty());
    EXPECT_THAT(ReadResponse<S2CQuestStatusUpdate>("{}").quests, IsEmpty());
    EXPECT_THAT(ReadResponse<S2CShopBuyItemResponse>("{}").items, IsEmpty());
    EXPECT_THAT(ReadResponse<S2CRuvoStatusUpdateResponse>("{}").ruvos, IsEmpty());
    const std::string creatureWithoutSkills = R"({"data": [{"uid": "x", "id": 1}]})";
    EXPECT_THAT(ReadResponse<S2CRuvoStatusUpdateResponse>(creatureWithoutSkills).ruvos, SizeIs(1));

    const MessageBody nil = Encode(std::optional<MPResqueRivalDataList>());
    EXPECT_THAT(ReadMessage<S2CSearchResqueResponse>(nil).rival, IsEmpty());
}

TEST_F(ResponseParsing, AlliancesAreParsed) {
    // A new alliance has no applications, comments or eggs.
    const auto info = NetBSONParser::ParseAllianceInfo(ReadRecord<MPAllianceInfo>(
        R"({"members": [@leader], "skills": [{"id": 2, "exp": 50}], "membercount": 30,
            "badge": [3, -4]})"));
    EXPECT_EQ(info->membercount, 1) << "the actual number of members";
    EXPECT_EQ((*info->member.Find("m"))->Role(), AllianceRole::kALeader);
    EXPECT_EQ(info->skills.Count(), 3u) << "includes skills without donations";
    EXPECT_EQ(info->skills.Find(2)->exp, 50);
    EXPECT_EQ(info->icon, (CoatOfArms{3, 0, 0, 0, 0, 0}));
}

TEST_F(ResponseParsing, NegativeBadgePartsBecomeZero) {
    EXPECT_EQ(NetBSONParser::ParseBadge({-1, -1, -1, -1, -1, -1}), CoatOfArms{});
}

TEST_F(ResponseParsing, InvalidAlliancesAreRejected) {
    const auto parse = [](const char* json) {
        NetBSONParser::ParseAllianceInfo(ReadRecord<MPAllianceInfo>(json));
    };
    EXPECT_THROW(parse(R"({"members": [@leader, @leader], "badge": []})"), MalformedDataError)
        << "a player can't be a member twice";
    EXPECT_THROW(parse(R"({"badge": []})"), MalformedDataError) << "an alliance must have a leader";
}

TEST_F(ResponseParsing, MembersAndApplicantsReceiveAlliance) {
    using enum AllianceRole;
    const auto join = [](AllianceRole role, const AllianceInfoUnion& alliance) {
        return S2CAllianceJoinResponse::Parse({static_cast<int32_t>(role), alliance}).allianceInfo;
    };
    MPSimpleAllianceInfoStruct shortInfo;
    shortInfo.badge.emplace();
    EXPECT_TRUE(join(kAInReivew, shortInfo));
    EXPECT_FALSE(join(kAInReivew, {})) << "the server may omit the alliance";
    EXPECT_THROW(join(kAMember, shortInfo), MalformedDataError) << "members need the full data";
    EXPECT_FALSE(join(kACoLeader, shortInfo)) << "nobody joins an alliance as its co-leader";
}

TEST_F(ResponseParsing, DuelsAreParsed) {
    const NetBattleInitData duel =
        ReadResponse<S2CBattleInit>(
            R"({"rivalteam": [@enemy], "seed": 6, "skills": [{"id": 3, "exp": 1}], "ai": @ai})")
            .response;
    EXPECT_EQ(duel.enermyData[0].cost, 2);
    EXPECT_EQ(duel.enermyData[0].enermy.uid, "1");
    EXPECT_EQ(duel.enermyData[0].enermy.bodySize, Def::Bodysize::L);
    EXPECT_EQ(duel.aiSetting.aiActionSequence[0].actionDurationOffset.range, (Vector2{0.5f, 1.5f}));
    // The server doesn't send these values.
    EXPECT_EQ(duel.backgroundID, 1);
    EXPECT_EQ(duel.aiSetting.maxNumOfAction, 6);
}

TEST_F(ResponseParsing, DungeonBattlesAreParsed) {
    const NetBattleInitData battle =
        ReadResponse<S2CEnterDungeonResponse>(
            R"({"rivalteam": [@enemy], "dungeonid": 7, "items": [], "ai": @ai})")
            .response;
    EXPECT_EQ(battle.backgroundID, 0);
    EXPECT_EQ(battle.enermyData[0].cost, 0) << "only duels use the cost";
}

TEST_F(ResponseParsing, InvalidBattlesAreRejected) {
    const auto read = ReadResponse<S2CEnterDungeonResponse>;
    EXPECT_THROW(read(R"({"rivalteam": [], "items": [], "ai": @ai})"), MalformedDataError)
        << "a battle needs enemies";
    EXPECT_THROW(read(R"({"rivalteam": [@enemy], "items": [], "ai": {"enforceSkill": [],
                          "actionPeriod": [{"delta": {"range": [1]}}]}})"),
                 MalformedDataError)
        << "a range needs two values";
}

TEST_F(ResponseParsing, InheritedAttributesAreParsed) {
    using enum Def::RuvoAttributeType;
    const auto parse = [](const std::string& inherited) {
        return NetBSONParser::ParseMPLastCoupleRecord(ReadRecord<MPLastCoupleRecord>(
            R"({"keepuv": [2, 3, 0, 5, -1], "inherituv": [)" + inherited + "]}"));
    };
    const std::string leftParent = R"({"type": 2, "parent": 0})";
    const std::string rightParent = R"({"type": 3, "parent": 1})";
    const std::string unknownParent = R"({"type": 1, "parent": 2})";
    const auto egg = parse(rightParent + ", " + leftParent + ", " + unknownParent);
    ASSERT_TRUE(egg);
    EXPECT_THAT(egg->keepUVs, ElementsAre(PR, AP, HP, HP, HP)) << "unknown attributes become HP";
    EXPECT_EQ(egg->inheritedAttributes.left, PR);
    EXPECT_EQ(egg->inheritedAttributes.right, AP);

    const Log::Capture log;
    EXPECT_FALSE(parse(rightParent)) << "the left parent's attribute is missing";
}

TEST_F(ResponseParsing, QuestsAreParsed) {
    const auto update = ReadResponse<S2CQuestStatusUpdate>(
        R"({"clear": [{"eventId": 31, "detail": [{"id": 2, "cur": 4}, {"id": 77}]}],
            "open": [{"detail": [{"id": 1, "endTime": -1}]}]})");
    ASSERT_THAT(update.quests, SizeIs(2)) << "there is no quest 77";
    EXPECT_EQ(update.quests[0].catagroy, 31);
    EXPECT_EQ(update.quests[1].endTime.ticks, DateTime::unixEpochTicks - TimeSpan::ticksPerSecond)
        << "a second before 1970";
}

struct LoginResponse : ResponseParsing {
    /// Returns a profile with all required fields.
    static MPProfile MakeProfile() {
        return ReadRecord<MPProfile>(
            R"({"uuid": "me", "alias": "Mo\n", "money": 5, "lastMustkippnapDate": -1,
                "ruvos": [@creature, {"uid": "x", "id": 44, "activeSkillSet": []}],
                "friends": [{"uuid": "f", "relationship": 3, "lastlogintimestamp": -1}],
                "mails": [{"uid": "1", "items": [{"itemtype": 99}, {"itemtype": 1}]}],
                "coupleRuvos": [@creature], "myAuctionItems": [], "rankingHistory": [],
                "teams": [{"teamname": "A", "uid": ["c", "0000000000000000", null, "z"]},
                          {"uid": ["000000000000001"]}],
                "inventory": [{"itemtype": 4, "quantity": 2}, {"itemtype": 99}],
                "completedDungeon": [], "quests": []})");
    }
    static Player& SignIn(const MPProfile& record) {
        auto& profiles = Service<ProfileManager>();
        profiles.createMe(ReadMessage<NetProfile>(EncodeServerMessage({}, record)));
        return profiles.Me();
    }
};

TEST_F(LoginResponse, PlayerIsCreatedFromProfile) {
    Player& me = SignIn(MakeProfile());
    EXPECT_EQ(me.Alias(), "Mo ") << "names can't contain line breaks";
    EXPECT_EQ(me.Money(), 5);
    EXPECT_TRUE(me.OnceRuvos().hasRuvo("c"));
    EXPECT_TRUE(me.CheckItemQuantity(4, 2));
    EXPECT_TRUE(me.IsFirstWinCapture());
    EXPECT_EQ(me.GetLeader(), me.Ruvos().getRuvo("c"));
    EXPECT_THAT(me.Teams().GetTeam(0)->GetMembers(), ElementsAre("c", "", ""))
        << "a team has three members at most, and sixteen zeros stand for an empty slot";
    EXPECT_EQ(me.Teams().GetTeam(1)->GetMember(0), "000000000000001");
}

TEST_F(LoginResponse, UnknownCreaturesAndGiftsAreSkipped) {
    EXPECT_EQ(SignIn(MakeProfile()).Ruvos().GetCount(), 1);
    EXPECT_THAT(NetProfile::Parse(MakeProfile()).mails[0]->gift, SizeIs(1));
}

TEST_F(LoginResponse, InvitationsFromStrangersHaveNoRival) {
    Player& me = SignIn(MakeProfile());
    const auto findRival = [](const char* uid) {
        return S2CLobbyInvitationResponse::Parse({uid}).response.rival;
    };
    EXPECT_EQ(findRival("f"), me.Friends().getFriendProfile("f"));
    EXPECT_FALSE(findRival("stranger"));
}

TEST_F(LoginResponse, NegativeValuesAreClampedToZero) {
    MPProfile record = MakeProfile();
    record.money = record.gems = record.exp = record.trophies = INT32_MIN;
    (*record.ruvos)[0]->exp = INT32_MIN;
    const Player& me = SignIn(record);
    EXPECT_EQ(me.Money(), 0);
    EXPECT_EQ(me.Gems(), 0);
    EXPECT_EQ(me.Exp(), 0);
    EXPECT_EQ(me.Trophies(), 0);
    EXPECT_EQ(me.Ruvos().getRuvo("c")->Exp(), 0);
}

TEST_F(LoginResponse, ListsAreRequired) {
    MPProfile record = MakeProfile();
    record.friends.reset();
    EXPECT_THROW(NetProfile::Parse(record), MalformedDataError);
}

TEST_F(LoginResponse, InvalidAllianceIsIgnored) {
    MPProfile record = MakeProfile();
    record.allianceRole = static_cast<int32_t>(AllianceRole::kACoLeader);
    EXPECT_EQ(NetProfile::Parse(record).allianceRole, AllianceRole::kAUnknown)
        << "the alliance is missing";

    MPAllianceInfo validAlliance;
    validAlliance.badge.emplace();
    validAlliance.members.emplace();
    record.allianceInfo = validAlliance;
    EXPECT_TRUE(NetProfile::Parse(record).allianceInfo);
    record.allianceRole = static_cast<int32_t>(AllianceRole::kAUnknown);
    EXPECT_FALSE(NetProfile::Parse(record).allianceInfo);
}

}  // namespace
}  // namespace ruvo
