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
using testing::SizeIs;

constexpr const char* creatureJson = R"({"uid": "c", "id": 1, "exp": 100, "uvad": 10, "uvpr": 20,
    "uvap": 30, "activeSkillSet": [12, 3, 7], "lp": 2, "maxlp": 3, "status": 3, "viewed": true,
    "hatchTimeStamp": 1500})";
constexpr const char* member = R"({"uid": "m", "alias": "Mo", "role": 4, "donate": 9})";
constexpr const char* enemyJson =
    R"({"order": 1, "cost": 2, "enemy": {"pid": 1, "hp": 5, "nature": 2,
    "skilllist": [4]}})";
constexpr const char* aiJson = R"({"numOfTrigger": 3, "enforceSkill": [8],
    "actionPeriod": [{"frequency": 3, "delta": {"range": [0.5, 1.5, 9]}}]})";

struct ResponseParsing : testing::Test {
    ResponseParsing() {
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

    /// Parses a response from JSON, after replacing each "@" in `text` with `part`.
    template <class Answer, class Record>
    static Answer ReadResponse(std::string text, std::string_view part = "") {
        text = ReplaceAll(text, "@", part);
        return ReadMessage<Answer>(EncodeServerMessage({}, ParseJsonAs<Record>(text, "message")));
    }

    host::Application app;
};

TEST_F(ResponseParsing, CreaturesAreParsed) {
    const auto egg = ReadResponse<S2CHatchBoostResponse, MPRuvoHatchBoostStruct>(
                         R"({"gem": 5, "egg": @})", creatureJson)
                         .egg;
    EXPECT_EQ(egg->Level(), 2);
    EXPECT_EQ(egg->RuvoUV(), (RuvoShiftValue{0, 10, 20, 30, 0}));
    EXPECT_THAT(egg->SkillList(), ElementsAre(3, 7, 12));
    EXPECT_EQ(egg->LP(), 2);
    EXPECT_EQ(egg->HatchTimeStamp(), 1500);
    EXPECT_EQ(egg->Status(), RuvoStatus::kLocateAuctions);

    const auto purchase = ReadResponse<S2CAuctionBuyItemResponse, MPAuctionBuyItemStruct>(
        R"({"money": 7, "ruvosnapshot": @})", creatureJson);
    EXPECT_EQ(purchase.money, 7);
    EXPECT_EQ(purchase.ruvo->LP(), 1);
    EXPECT_EQ(purchase.ruvo->HatchTimeStamp(), -1);
    EXPECT_EQ(purchase.ruvo->Status(), RuvoStatus::kLocateUnknown);

    const auto tutorialResponse =
        ReadResponse<S2CPetAdvCoupleTutorialResponse, MPCouplePopupTutorialStruct>(R"({"son": @})",
                                                                                   creatureJson);
    EXPECT_THAT(tutorialResponse.ruvoList, SizeIs(1));
}

TEST_F(ResponseParsing, ItemsAreParsedWithTheirCreatures) {
    const auto purchase = ReadResponse<S2CShopBuyItemResponse, MPShopBuyStruct>(
        R"({"gems": 3, "items": [{"itemtype": 2, "quantity": 1, "eggdata": @},
                                 {"itemtype": 3, "eggdata2": @},
                                 {"itemtype": 4, "eggdata": @, "eggdata2": @}]})",
        creatureJson);
    EXPECT_EQ(purchase.gems, 3);
    ASSERT_THAT(purchase.items, SizeIs(3));
    EXPECT_EQ(purchase.items[0].extra->LP(), 1);
    EXPECT_EQ(purchase.items[1].extra->UID(), "c");
    EXPECT_EQ(purchase.items[2].category, Def::ItemCategory::Shield);
    EXPECT_FALSE(purchase.items[2].extra);
}

TEST_F(ResponseParsing, ResponsesWithInvalidPartsAreRejected) {
    const auto readItems = ReadResponse<S2CQuestClaimRewardResponse, MPClaimQuestData>;
    EXPECT_THROW(readItems(R"({"items": [{"itemtype": 3, "eggdata": @}]})", creatureJson),
                 MalformedDataError);
    EXPECT_THROW(readItems(R"({"items": [{"itemtype": 1}, {"itemtype": 99}]})", ""),
                 std::out_of_range);
    const auto readCreatures = ReadResponse<S2CRuvoStatusUpdateResponse, MPRuvoStatusUpdateStruct>;
    EXPECT_THROW(readCreatures(R"({"data": [@, null]})", creatureJson), MalformedDataError);
    EXPECT_THROW(readCreatures(R"({"data": [{"uid": "x", "id": 9, "activeSkillSet": []}]})", ""),
                 std::out_of_range);
}

TEST_F(ResponseParsing, ResponsesMayOmitEmptyLists) {
    EXPECT_THAT((ReadResponse<S2CFinishDungeonResponse, MPFinishDungeonStruct>("{}").exps),
                SizeIs(0));
    EXPECT_THAT((ReadResponse<S2CBattleResultResponse, MPBattleFinishStruct>("{}").rewards),
                SizeIs(0));
    EXPECT_THAT((ReadResponse<S2CPlayerRankingResponse, MPPlayerRankingStruct>("{}").datas),
                SizeIs(0));
    EXPECT_THAT((ReadResponse<S2CSPRankingClaimResponse, MPSPRankingClaimStruct>("{}").items),
                SizeIs(0));
    EXPECT_THAT((ReadResponse<S2CQuestClaimRewardResponse, MPClaimQuestData>("{}").items),
                SizeIs(0));
    const auto readCreatures = ReadResponse<S2CRuvoStatusUpdateResponse, MPRuvoStatusUpdateStruct>;
    EXPECT_THAT(readCreatures("{}", "").ruvos, SizeIs(0));
    EXPECT_THAT(readCreatures(R"({"data": [{"uid": "x", "id": 1}]})", "").ruvos, SizeIs(1));
    EXPECT_THAT((ReadResponse<S2CQuestStatusUpdate, MPQuestStatusUpdateData>("{}").quests),
                SizeIs(0));
    EXPECT_THAT((ReadResponse<S2CShopBuyItemResponse, MPShopBuyStruct>("{}").items), SizeIs(0));
}

TEST_F(ResponseParsing, AlliancesAreParsed) {
    const auto parse = [](const char* text) {
        return NetBSONParser::ParseAllianceInfo(
            ParseJsonAs<MPAllianceInfo>(ReplaceAll(text, "@", member), "alliance"));
    };
    // A new alliance has no applications, comments or eggs.
    const auto info = parse(R"({"members": [@], "skills": [{"id": 2, "exp": 50}],
        "membercount": 30, "badge": [3, -4]})");
    EXPECT_EQ(info->membercount, 1);
    EXPECT_EQ((*info->member.Find("m"))->Role(), AllianceRole::kALeader);
    EXPECT_EQ(info->skills.Count(), 3u);
    EXPECT_EQ(info->skills.Find(2)->exp, 50);
    EXPECT_EQ(info->icon, (AllianceBadge{3, 0, 0, 0, 0, 0}));
    EXPECT_THROW(parse(R"({"members": [@, @], "badge": []})"), MalformedDataError);
    EXPECT_THROW(parse(R"({"badge": []})"), MalformedDataError) << "an alliance must have a leader";
    EXPECT_EQ(NetBSONParser::ParseBadge({-1, -1, -1, -1, -1, -1}), AllianceBadge{});

    MPAllianceJoinStruct joined;
    joined.role = 1;
    joined.allianceInfo = MPSimpleAllianceInfoStruct();
    std::get<MPSimpleAllianceInfoStruct>(*joined.allianceInfo).badge.emplace();
    EXPECT_TRUE(S2CAllianceJoinResponse::Parse(joined).allianceInfo);
    joined.role = 2;
    EXPECT_THROW(S2CAllianceJoinResponse::Parse(joined), MalformedDataError);
    joined.role = 3;
    EXPECT_FALSE(S2CAllianceJoinResponse::Parse(joined).allianceInfo);
    joined = {1, {}};
    EXPECT_FALSE(S2CAllianceJoinResponse::Parse(joined).allianceInfo);
}

TEST_F(ResponseParsing, BattlesAreParsed) {
    const std::string ai = std::string(R"(, "ai": )") + aiJson;
    const auto duel = ReadResponse<S2CBattleInit, MPBattleInitStruct>(
        R"({"rivalteam": [@], "seed": 6, "skills": [{"id": 3, "exp": 1}])" + ai + "}", enemyJson);
    EXPECT_EQ(duel.response.backgroundID, 1);
    EXPECT_EQ(duel.response.enermyData[0].cost, 2);
    EXPECT_EQ(duel.response.enermyData[0].enermy.uid, "1");
    EXPECT_EQ(duel.response.enermyData[0].enermy.bodySize, Def::Bodysize::L);
    EXPECT_EQ(duel.response.aiSetting.aiActionSequence[0].actionDurationOffset.range,
              (Vector2{0.5f, 1.5f}));
    EXPECT_EQ(duel.response.aiSetting.maxNumOfAction, 6);

    const auto readDungeon = ReadResponse<S2CEnterDungeonResponse, MPEnterDungeonStruct>;
    const auto dungeon =
        readDungeon(R"({"rivalteam": [@], "dungeonid": 7, "items": [])" + ai + "}", enemyJson);
    EXPECT_EQ(dungeon.response.backgroundID, 0);
    EXPECT_EQ(dungeon.response.enermyData[0].cost, 0);
    EXPECT_THROW(readDungeon(R"({"rivalteam": [], "items": [])" + ai + "}", ""),
                 MalformedDataError);
    EXPECT_THROW(readDungeon(R"({"rivalteam": [@], "items": [], "ai": {"enforceSkill": [],
        "actionPeriod": [{"delta": {"range": [1]}}]}})",
                             enemyJson),
                 MalformedDataError);

    EXPECT_THAT(
        ReadMessage<S2CSearchResqueResponse>(Encode(std::optional<MPResqueRivalDataList>())).rival,
        SizeIs(0));
}

TEST_F(ResponseParsing, InheritedAttributesAreParsed) {
    using enum Def::RuvoAttributeType;
    const auto read = [](const std::string& inherited) {
        return NetBSONParser::ParseMPLastCoupleRecord(ParseJsonAs<MPLastCoupleRecord>(
            R"({"keepuv": [2, 3, 0, 5, -1], "inherituv": [{"type": 3, "parent": 1})" + inherited +
                "]}",
            "record"));
    };
    const auto egg = read(R"(, {"type": 2, "parent": 0}, {"type": 1, "parent": 2})");
    ASSERT_TRUE(egg);
    EXPECT_THAT(egg->keepUVs, ElementsAre(PR, AP, HP, HP, HP));
    EXPECT_EQ(egg->inheritedAttributes.left, PR);
    EXPECT_EQ(egg->inheritedAttributes.right, AP);
    const Log::Capture log;
    EXPECT_FALSE(read("")) << "the left parent's attribute is missing";
}

TEST_F(ResponseParsing, UnknownQuestsAreIgnored) {
    const auto update = ReadResponse<S2CQuestStatusUpdate, MPQuestStatusUpdateData>(
        R"({"clear": [{"eventId": 31, "detail": [{"id": 2, "cur": 4}, {"id": 77}]}],
            "open": [{"detail": [{"id": 1, "endTime": -1}]}]})");
    ASSERT_THAT(update.quests, SizeIs(2));
    EXPECT_EQ(update.quests[0].catagroy, 31);
    EXPECT_EQ(update.quests[1].endTime.ticks, DateTime::unixEpochTicks - TimeSpan::ticksPerSecond);
}

struct LoginResponse : ResponseParsing {
    /// Returns a profile with all required fields.
    static MPProfile MakeProfile() {
        return ParseJsonAs<MPProfile>(
            ReplaceAll(R"({"uuid": "me", "alias": "Mo\n", "money": 5, "lastMustkippnapDate": -1,
                "ruvos": [@, {"uid": "x", "id": 44, "activeSkillSet": []}],
                "friends": [{"uuid": "f", "relationship": 3, "lastlogintimestamp": -1}],
                "mails": [{"uid": "1", "items": [{"itemtype": 99}, {"itemtype": 1}]}],
                "coupleRuvos": [@], "myAuctionItems": [], "rankingHistory": [],
                "teams": [{"teamname": "A", "uid": ["c", "0000000000000000", null, "z"]},
                          {"uid": ["000000000000001"]}],
                "inventory": [{"itemtype": 4, "quantity": 2}, {"itemtype": 99}],
                "completedDungeon": [], "quests": []})",
                       "@", creatureJson),
            "profile");
    }
};

TEST_F(LoginResponse, PlayerIsCreatedFromProfile) {
    auto& profiles = Service<ProfileManager>();
    profiles.createMe(ReadMessage<NetProfile>(EncodeServerMessage({}, MakeProfile())));
    Player& me = profiles.Me();
    EXPECT_EQ(me.Alias(), "Mo ") << "names can't contain line breaks";
    EXPECT_EQ(me.Money(), 5);
    EXPECT_EQ(me.Ruvos().GetCount(), 1) << "creatures of unknown species are skipped";
    EXPECT_TRUE(me.OnceRuvos().hasRuvo("c"));
    EXPECT_TRUE(me.CheckItemQuantity(4, 2));
    EXPECT_TRUE(me.IsFirstWinCapture());
    EXPECT_EQ(me.GetLeader(), me.Ruvos().getRuvo("c"));
    EXPECT_THAT(me.Teams().GetTeam(0)->GetMembers(), ElementsAre("c", "", ""));
    EXPECT_EQ(me.Teams().GetTeam(1)->GetMember(0), "000000000000001");
    EXPECT_EQ(NetProfile::Parse(MakeProfile()).mails[0]->gift.size(), 1u);

    const auto parseInvitation = [](const char* uid) {
        return S2CLobbyInvitationResponse::Parse({uid}).response.rival;
    };
    EXPECT_EQ(parseInvitation("f"), me.Friends().getFriendProfile("f"));
    EXPECT_FALSE(parseInvitation("stranger"));
}

TEST_F(LoginResponse, NegativeValuesAreClampedToZero) {
    MPProfile record = MakeProfile();
    record.money = record.gems = record.exp = record.trophies = INT32_MIN;
    (*record.ruvos)[0]->exp = INT32_MIN;
    auto& profiles = Service<ProfileManager>();
    profiles.createMe(NetProfile::Parse(record));
    const Player& me = profiles.Me();
    EXPECT_THAT((std::array{me.Money(), me.Gems(), me.Exp(), me.Trophies(),
                            me.Ruvos().getRuvo("c")->Exp()}),
                testing::Each(0));
}

TEST_F(LoginResponse, ListsAreRequiredButInvalidAllianceIsIgnored) {
    MPProfile record = MakeProfile();
    record.friends.reset();
    EXPECT_THROW(NetProfile::Parse(record), MalformedDataError);
    record = MakeProfile();
    record.allianceRole = 3;
    EXPECT_EQ(NetProfile::Parse(record).allianceRole, AllianceRole::kAUnknown);
    MPAllianceInfo validAlliance;
    validAlliance.badge.emplace();
    validAlliance.members.emplace();
    record.allianceInfo = validAlliance;
    EXPECT_TRUE(NetProfile::Parse(record).allianceInfo);
    record.allianceRole = 0;
    EXPECT_FALSE(NetProfile::Parse(record).allianceInfo);
}

}  // namespace
}  // namespace ruvo
