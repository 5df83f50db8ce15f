#include <gtest/gtest.h>

#include <stdexcept>

#include "base/Json.h"
#include "tests/wire/Hex.h"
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
    const auto creature = C2SCouple::Build("left", 0, "right", 1, 50, {7}, {3, 2});
    const std::pair<Json, const char*> cases[] = {
        {WriteJson(creature), R"({"type": 302, "left": "left", "coupleTypeL": 0, "right": "right",
                                  "coupleTypeR": 1, "trend": 50, "keepSkill": [7],
                                  "keepUV": [3, 2]})"},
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
        {{}, "95c0c0c0c0c0"},
        {{{Flags::intro, "hi"}, {Flags::inviteMode, review}}, "95c0a26869c0c001"},
        {{{Flags::icon, badge}}, "95c0c0c09201ccc8c0"},
        {{{Flags::intro, badge}, {Flags::icon, "hi"}, {Flags::Total, "hi"}}, "95c0c0c0c0c0"},
    };
    for (const auto& [values, slots] : cases) {
        const auto request = C2SAllianceInfoUpdateRequest::Build(values);
        EXPECT_EQ(ToHex(EncodeRequest(request)), "82a676616c756573" + slots + "a474797065cd019a");
    }

    for (const Values& invalidValues :
         {Values{{Flags::inviteMode, {}}}, {{Flags::inviteMode, "1"}}}) {
        EXPECT_THROW(C2SAllianceInfoUpdateRequest::Build(invalidValues), std::invalid_argument);
    }
}

TEST(RequestsTest, AllianceUpdateIgnoresUnusedSlots) {
    using Info = C2SAllianceInfoUpdateRequest::Info;
    const Info info = Decode<Info>(FromHex("96 a161 a26869 9101 c0 02 81a16105"));
    EXPECT_EQ(info.intro, "hi");
    EXPECT_FALSE(info.badge);
    EXPECT_EQ(info.inviteMode, AllianceInviteMode::kInviteModePrivate);

    EXPECT_EQ(Decode<Info>(FromHex("92 c0 a26869")).intro, "hi");
}

TEST(RequestsTest, StringListsMayContainNil) {
    const auto check = [](const auto& request, const std::string& hex) {
        EXPECT_EQ(ToHex(EncodeRequest(request)), hex);
        EXPECT_EQ(ToHex(EncodeRequest(Decode<std::decay_t<decltype(request)>>(FromHex(hex)))), hex);
    };
    check(C2SRuvoSellRequest::Build({std::nullopt}), "82a77275766f69647391c0a474797065cd0130");
    check(C2SMailClaimRequest::Build({std::nullopt}), "82a76d61696c69647391c0a474797065cd0356");
    check(C2SLobbyEnter::Build(1, {std::nullopt}, true),
          "84a46d6f646501a666696c74657291c0a6616363657074c3a474797065cd02bc");
    check(C2STeamEdit::Build({{"a", std::vector<NullableText>(1)}}),
          "82a57465616d739182a87465616d6e616d65a161a375696491c0a4747970656d");
}

TEST(RequestsTest, CreatureRequestsHaveExpectedEncoding) {
    const std::pair<MessageBody, std::string> cases[] = {
        {EncodeRequest(C2SRuvoLevelUp::Build(90, "a")),
         "83a56d6f6e65795aa67275766f6964a161a474797065cd012d"},
        {EncodeRequest(C2SRuvoSellRequest::Build({"a", "b"})),
         "82a77275766f69647392a161a162a474797065cd0130"},
        {EncodeRequest(C2SHatchEgg::Build("e1", Def::HatchNestType::Self)),
         "83a67275766f6964a26531a86e6573747479706500a474797065cd0131"},
        {EncodeRequest(C2STeamEdit::Build({{"team 1", {{"B", "A", ""}}}})),
         "82a57465616d7391"
         "82a87465616d6e616d65a67465616d2031a375696493a142a141a0"
         "a4747970656d"},
    };
    for (const auto& [body, hex] : cases) EXPECT_EQ(ToHex(body), hex);
}

TEST(RequestsTest, OnlyPrivateMessagesHaveTarget) {
    EXPECT_EQ(SimpleChatSend::Build({"u1", "u2"}, "hi", 1).target, "u1");
    EXPECT_FALSE(SimpleChatSend::Build({}, "hi", 1).target);
    EXPECT_FALSE(SimpleChatSend::Build({"u1", "u2"}, "hi", 2).target);
}

}  // namespace
}  // namespace ruvo
