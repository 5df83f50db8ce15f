#include <gtest/gtest.h>

#include <stdexcept>

#include "base/Json.h"
#include "tests/wire/PackedJson.h"
#include "tests/wire/TypeLists.h"
#include "wire/Message.h"
#include "wire/messages/AllRequests.h"
#include "wire/messages/Catalogue.h"

namespace ruvo {
namespace {

TEST(RequestsTest, EveryClassHasItsOwnType) {
    ForEachType<AllRequests>([]<class Type>(std::type_identity<Type>) {
        // The lists also contain parts of requests, which have no type.
        if constexpr (std::derived_from<Type, OutComeRequest>) {
            const CatalogueEntry* entry = FindCatalogueEntry(Type::TYPE);
            ASSERT_TRUE(entry) << wireName<Type>;
            EXPECT_EQ(entry->request, wireName<Type>);
        }
    });
}

/// Expects that the request is encoded as the given JSON, and can be decoded again.
template <class Request>
void ExpectEncoding(const Request& request, const char* json) {
    EXPECT_THAT(Decompress(EncodeRequest(request)), Encodes(json));
    EXPECT_THAT(Decompress(EncodeRequest(Decode<Request>(PackJson(json)))), Encodes(json));
}

TEST(RequestsTest, AccountRequestsContainArguments) {
    ExpectEncoding(C2SCreateAccount::Build("device", "Mo", 1, Def::PlatformType::IOS, "code"),
                   R"({"deviceid": "device", "alias": "Mo", "region": 1, "platform": 2,
                      "inviteCode": "code", "type": 101})");
    ExpectEncoding(
        C2SLoginAccount::Build(Def::PlatformType::Android, "device", "id", ""),
        R"({"platform": 1, "deviceid": "device", "uuid": "id", "otp": "", "type": 102})");
}

TEST(RequestsTest, BattleRequestsContainArguments) {
    ExpectEncoding(C2SEnterDungeonRequest::Build(101, {139, 141}, 4),
                   R"({"teamidx": 4, "dungeonid": 101, "useitems": [139, 141], "type": 1001})");
    ExpectEncoding(
        C2SFinishDungeonRequest::Build(NetFinishStatus::Win, {120, 0, 45}, 5, 12, 0.5f, 2),
        R"({"win": 3, "hp": [120, 0, 45], "mission": 5, "combo": 12, "skCoinRate": 0.5,
            "skExpRate": 2.0, "type": 1002})");
    ExpectEncoding(C2SPvpInputEnd::Build(46, 2), R"({"feverValue": 46, "target": 2, "type": 507})");
    ExpectEncoding(C2SBattleVerifyInput::Build(1, {{12, 0.5f}}, 3),
                   R"({"target": 1, "command": [{"cmdid": 12, "time": 0.5}], "combo": 3,
                      "type": 503})");
    ExpectEncoding(C2SEnterResqueRequest::Build("c1", 2),
                   R"({"teamidx": 2, "id": "c1", "type": 710})");
}

TEST(RequestsTest, CreatureRequestsContainArguments) {
    ExpectEncoding(C2SCouple::Build("left", 0, "right", 1, 50, {7}, {3, 2}),
                   R"({"left": "left", "right": "right", "coupleTypeR": 1, "coupleTypeL": 0,
                      "trend": 50, "keepSkill": [7], "keepUV": [3, 2], "type": 302})");
    ExpectEncoding(C2STransferPet::Build(1, 2, 3, 4, 5, 6),
                   R"({"C": 1, "L": 2, "S": 3, "K": 4, "E": 5, "pid": 6, "type": 104})");
    ExpectEncoding(C2SRuvoLevelUp::Build(90, "a"), R"({"money": 90, "ruvoid": "a", "type": 301})");
    ExpectEncoding(C2SRuvoSellRequest::Build({"a", "b"}),
                   R"({"ruvoids": ["a", "b"], "type": 304})");
    ExpectEncoding(C2SHatchEgg::Build("e1", Def::HatchNestType::Self),
                   R"({"ruvoid": "e1", "nesttype": 0, "type": 305})");
    ExpectEncoding(C2STeamEdit::Build({{"team 1", {{"B", "A", ""}}}}),
                   R"({"teams": [{"teamname": "team 1", "uid": ["B", "A", ""]}], "type": 109})");
}

TEST(RequestsTest, SocialRequestsContainArguments) {
    ExpectEncoding(C2SAllianceCreateRequest::Build("Reds", AllianceInviteMode::kInviteModePrivate,
                                                   {1, 2}, "hello"),
                   R"({"alias": "Reds", "inivitationMode": 2, "badge": [1, 2], "intro": "hello",
                      "type": 403})");
    ExpectEncoding(C2SSPRankingListRequest::Build(5, 20),
                   R"({"offset": 20, "scheduleid": 5, "type": 1301})");
    ExpectEncoding(C2SQuestClaimRewardRequest::Build(12, 31),
                   R"({"questid": 12, "chapter": 31, "type": 1401})");
}

TEST(RequestsTest, CredentialsStayOutOfTheLog) {
    EXPECT_EQ(DebugText(C2SCreateAccount::Build("device", "Mo", 1, Def::PlatformType::Android, "")),
              R"({"alias":"Mo","inviteCode":"","platform":1,"region":1,"type":101})");
    EXPECT_EQ(DebugText(C2SLoginAccount::Build(Def::PlatformType::Android, "device", "id", "otp")),
              R"({"platform":1,"type":102})");
}

using Flags = Def::AllianceInfoUpdateFlags;

MessageBody EncodeAllianceUpdate(
    const std::map<Flags, C2SAllianceInfoUpdateRequest::Value>& changes) {
    return EncodeRequest(C2SAllianceInfoUpdateRequest::Build(changes));
}

constexpr auto emptyAllianceUpdate = R"({"values": [null, null, null, null, null], "type": 410})";

TEST(RequestsTest, AllianceUpdateContainsOnlyChanges) {
    const std::vector<int32_t> badge = {1, 200};
    constexpr auto review = AllianceInviteMode::kInviteModeReview;
    EXPECT_THAT(EncodeAllianceUpdate({}), Encodes(emptyAllianceUpdate));
    EXPECT_THAT(EncodeAllianceUpdate({{Flags::icon, badge}}),
                Encodes(R"({"values": [null, null, null, [1, 200], null], "type": 410})"));
    EXPECT_THAT(EncodeAllianceUpdate({{Flags::intro, "hi"}, {Flags::inviteMode, review}}),
                Encodes(R"({"values": [null, "hi", null, null, 1], "type": 410})"));
}

TEST(RequestsTest, AllianceUpdateIgnoresInvalidChanges) {
    const std::vector<int32_t> badge = {1, 200};
    EXPECT_THAT(EncodeAllianceUpdate({{Flags::intro, badge}}), Encodes(emptyAllianceUpdate));
    EXPECT_THAT(EncodeAllianceUpdate({{Flags::icon, "hi"}}), Encodes(emptyAllianceUpdate));
    EXPECT_THAT(EncodeAllianceUpdate({{Flags::Total, "hi"}}), Encodes(emptyAllianceUpdate));
}

TEST(RequestsTest, AllianceUpdateRejectsInviteModeOfWrongType) {
    EXPECT_THROW(EncodeAllianceUpdate({{Flags::inviteMode, {}}}), std::invalid_argument);
    EXPECT_THROW(EncodeAllianceUpdate({{Flags::inviteMode, "1"}}), std::invalid_argument);
}

TEST(RequestsTest, AllianceUpdateMayHaveUnusedValues) {
    const auto info = Decode<C2SAllianceInfoUpdateRequest::Info>(
        PackJson(R"(["unused", "hi", ["unused"], null, 2, "unused"])"));
    EXPECT_EQ(info.intro, "hi");
    EXPECT_FALSE(info.badge);
    EXPECT_EQ(info.inviteMode, AllianceInviteMode::kInviteModePrivate);
}

TEST(RequestsTest, AllianceUpdateMayBeShorter) {
    const auto info = Decode<C2SAllianceInfoUpdateRequest::Info>(PackJson(R"([null, "hi"])"));
    EXPECT_EQ(info.intro, "hi");
    EXPECT_FALSE(info.inviteMode);
}

TEST(RequestsTest, StringListsMayContainNil) {
    ExpectEncoding(C2SRuvoSellRequest::Build({std::nullopt}),
                   R"({"ruvoids": [null], "type": 304})");
    ExpectEncoding(C2SMailClaimRequest::Build({std::nullopt}),
                   R"({"mailids": [null], "type": 854})");
    ExpectEncoding(C2SLobbyEnter::Build(1, {std::nullopt}, true),
                   R"({"mode": 1, "filter": [null], "accept": true, "type": 700})");
    ExpectEncoding(C2STeamEdit::Build({{"a", std::vector<NullableText>(1)}}),
                   R"({"teams": [{"teamname": "a", "uid": [null]}], "type": 109})");
}

TEST(RequestsTest, OnlyPrivateMessagesHaveTarget) {
    constexpr int32_t privateChannel = 1, otherChannel = 2;
    EXPECT_EQ(SimpleChatSend::Build({"u1", "u2"}, "hi", privateChannel).target, "u1");
    EXPECT_FALSE(SimpleChatSend::Build({}, "hi", privateChannel).target);
    EXPECT_FALSE(SimpleChatSend::Build({"u1", "u2"}, "hi", otherChannel).target);
}

}  // namespace
}  // namespace ruvo
