#include <gtest/gtest.h>

#include <stdexcept>

#include "base/Json.h"
#include "tests/wire/PackedJson.h"
#include "wire/Message.h"
#include "wire/messages/AllRequests.h"
#include "wire/messages/Catalogue.h"

namespace ruvo {
namespace {

template <class Type>
void CheckRequestType(std::type_identity<Type>) {
    if constexpr (std::derived_from<Type, OutComeRequest>) {
        const CatalogueEntry* entry = FindCatalogueEntry(Type::TYPE);
        ASSERT_TRUE(entry) << wireName<Type>;
        EXPECT_EQ(entry->request, wireName<Type>);
    }
}

TEST(RequestsTest, EveryClassHasItsOwnType) {
    const auto check = []<class... Types>(WireTypes<Types...>) {
        (CheckRequestType(std::type_identity<Types>()), ...);
    };
    std::apply([&](auto... typeLists) { (check(typeLists), ...); }, AllRequests());
}

TEST(RequestsTest, BuildStoresEachArgumentUnderItsKey) {
    const std::pair<Json, const char*> cases[] = {
        {WriteJson(C2SCouple::Build("left", 0, "right", 1, 50, {7}, {3, 2})),
         R"({"type": 302, "left": "left", "coupleTypeL": 0, "right": "right", "coupleTypeR": 1,
             "trend": 50, "keepSkill": [7], "keepUV": [3, 2]})"},
        {WriteJson(C2SCreateAccount::Build("device", "Mo", 1, Def::PlatformType::IOS, "code")),
         R"({"type": 101, "deviceid": "device", "alias": "Mo", "region": 1, "platform": 2,
             "inviteCode": "code"})"},
        {WriteJson(C2SLoginAccount::Build(Def::PlatformType::Android, "device", "id", "")),
         R"({"type": 102, "platform": 1, "deviceid": "device", "uuid": "id", "otp": ""})"},
        {WriteJson(C2STransferPet::Build(1, 2, 3, 4, 5, 6)),
         R"({"type": 104, "C": 1, "L": 2, "S": 3, "K": 4, "E": 5, "pid": 6})"},
        {WriteJson(C2SEnterDungeonRequest::Build(101, {139, 141}, 4)),
         R"({"type": 1001, "dungeonid": 101, "useitems": [139, 141], "teamidx": 4})"},
        {WriteJson(
             C2SFinishDungeonRequest::Build(NetFinishStatus::Win, {120, 0, 45}, 5, 12, 0.5f, 2)),
         R"({"type": 1002, "win": 3, "hp": [120, 0, 45], "mission": 5, "combo": 12,
             "skCoinRate": 0.5, "skExpRate": 2.0})"},
        {WriteJson(C2SPvpInputEnd::Build(46, 2)),
         R"({"type": 507, "feverValue": 46, "target": 2})"},
        {WriteJson(C2SBattleVerifyInput::Build(1, {{12, 0.5f}}, 3)),
         R"({"type": 503, "target": 1, "command": [{"cmdid": 12, "time": 0.5}], "combo": 3})"},
        {WriteJson(C2SEnterResqueRequest::Build("c1", 2)),
         R"({"type": 710, "id": "c1", "teamidx": 2})"},
        {WriteJson(C2SAllianceCreateRequest::Build("Reds", AllianceInviteMode::kInviteModePrivate,
                                                   {1, 2}, "hello")),
         R"({"type": 403, "alias": "Reds", "inivitationMode": 2, "badge": [1, 2],
             "intro": "hello"})"},
        {WriteJson(C2SSPRankingListRequest::Build(5, 20)),
         R"({"type": 1301, "scheduleid": 5, "offset": 20})"},
        {WriteJson(C2SQuestClaimRewardRequest::Build(12, 31)),
         R"({"type": 1401, "questid": 12, "chapter": 31})"},
    };
    for (const auto& [request, expected] : cases) EXPECT_EQ(request, Json::parse(expected));
}

TEST(RequestsTest, CredentialsStayOutOfTheLog) {
    EXPECT_EQ(DebugText(C2SCreateAccount::Build("device", "Mo", 1, Def::PlatformType::Android, "")),
              R"({"alias":"Mo","inviteCode":"","platform":1,"region":1,"type":101})");
    EXPECT_EQ(DebugText(C2SLoginAccount::Build(Def::PlatformType::Android, "device", "id", "otp")),
              R"({"platform":1,"type":102})");
}

TEST(RequestsTest, AllianceUpdateContainsOnlyChanges) {
    using Flags = Def::AllianceInfoUpdateFlags;
    using Values = std::map<Flags, C2SAllianceInfoUpdateRequest::Value>;
    constexpr auto review = AllianceInviteMode::kInviteModeReview;
    const std::vector<int32_t> badge = {1, 200};
    const std::pair<Values, std::string> cases[] = {
        {{}, "[null, null, null, null, null]"},
        {{{Flags::intro, "hi"}, {Flags::inviteMode, review}}, R"([null, "hi", null, null, 1])"},
        {{{Flags::icon, badge}}, "[null, null, null, [1, 200], null]"},
        // Values of the wrong type are ignored, and so are other flags.
        {{{Flags::intro, badge}, {Flags::icon, "hi"}, {Flags::Total, "hi"}},
         "[null, null, null, null, null]"},
    };
    for (const auto& [values, expected] : cases) {
        EXPECT_THAT(EncodeRequest(C2SAllianceInfoUpdateRequest::Build(values)),
                    Encodes(R"({"values": )" + expected + R"(, "type": 410})"));
    }
}

TEST(RequestsTest, AllianceUpdateRejectsInviteModeOfWrongType) {
    constexpr auto inviteMode = Def::AllianceInfoUpdateFlags::inviteMode;
    EXPECT_THROW(C2SAllianceInfoUpdateRequest::Build({{inviteMode, {}}}), std::invalid_argument);
    EXPECT_THROW(C2SAllianceInfoUpdateRequest::Build({{inviteMode, "1"}}), std::invalid_argument);
}

TEST(RequestsTest, AllianceUpdateIgnoresUnusedSlots) {
    using Info = C2SAllianceInfoUpdateRequest::Info;
    const Info info = Decode<Info>(PackJson(R"(["a", "hi", [1], null, 2, {"a": 5}])"));
    EXPECT_EQ(info.intro, "hi");
    EXPECT_FALSE(info.badge);
    EXPECT_EQ(info.inviteMode, AllianceInviteMode::kInviteModePrivate);

    EXPECT_EQ(Decode<Info>(PackJson(R"([null, "hi"])")).intro, "hi");
}

TEST(RequestsTest, StringListsMayContainNil) {
    const auto check = []<class Request>(const Request& request, const char* json) {
        EXPECT_THAT(EncodeRequest(request), Encodes(json));
        EXPECT_THAT(EncodeRequest(Decode<Request>(PackJson(json))), Encodes(json));
    };
    check(C2SRuvoSellRequest::Build({std::nullopt}), R"({"ruvoids": [null], "type": 304})");
    check(C2SMailClaimRequest::Build({std::nullopt}), R"({"mailids": [null], "type": 854})");
    check(C2SLobbyEnter::Build(1, {std::nullopt}, true),
          R"({"mode": 1, "filter": [null], "accept": true, "type": 700})");
    check(C2STeamEdit::Build({{"a", std::vector<NullableText>(1)}}),
          R"({"teams": [{"teamname": "a", "uid": [null]}], "type": 109})");
}

TEST(RequestsTest, CreatureRequestsHaveExpectedEncoding) {
    EXPECT_THAT(EncodeRequest(C2SRuvoLevelUp::Build(90, "a")),
                Encodes(R"({"money": 90, "ruvoid": "a", "type": 301})"));
    EXPECT_THAT(EncodeRequest(C2SRuvoSellRequest::Build({"a", "b"})),
                Encodes(R"({"ruvoids": ["a", "b"], "type": 304})"));
    EXPECT_THAT(EncodeRequest(C2SHatchEgg::Build("e1", Def::HatchNestType::Self)),
                Encodes(R"({"ruvoid": "e1", "nesttype": 0, "type": 305})"));
    EXPECT_THAT(EncodeRequest(C2STeamEdit::Build({{"team 1", {{"B", "A", ""}}}})),
                Encodes(R"({"teams": [{"teamname": "team 1", "uid": ["B", "A", ""]}],
                            "type": 109})"));
}

TEST(RequestsTest, OnlyPrivateMessagesHaveTarget) {
    constexpr int32_t privateChannel = 1, otherChannel = 2;
    EXPECT_EQ(SimpleChatSend::Build({"u1", "u2"}, "hi", privateChannel).target, "u1");
    EXPECT_FALSE(SimpleChatSend::Build({}, "hi", privateChannel).target);
    EXPECT_FALSE(SimpleChatSend::Build({"u1", "u2"}, "hi", otherChannel).target);
}

}  // namespace
}  // namespace ruvo
