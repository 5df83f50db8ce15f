#include <gtest/gtest.h>
#include <openssl/sha.h>

#include <algorithm>
#include <set>

#include "base/Errors.h"
#include "base/Log.h"
#include "tests/wire/Hex.h"
#include "wire/BodyText.h"
#include "wire/Message.h"
#include "wire/messages/AllRequests.h"
#include "wire/messages/Catalogue.h"
#include "wire/messages/CreatureRequests.h"
#include "wire/messages/waiting/DocumentAnswers.h"
#include "wire/messages/waiting/SimpleIncomePacket.h"
#include "wire/records/AllRecords.h"

namespace ruvo {
namespace {

std::string ToUncompressedHex(const MessageBody& body) {
    return ToHex(Decompress(body));
}

/// Returns an encoded string with its header, in hexadecimal, for building message bodies.
std::string Text(std::string_view text) {
    PackWriter out;
    out.Text(text);
    return ToHex(out.Bytes());
}

template <class Record>
std::string GetDecodeError(std::string_view hex) {
    try {
        Decode<Record>(FromHex(hex));
        return "none";
    } catch (const MalformedDataError& error) {
        return error.what();
    }
}

constexpr auto nilStructError = "typecode is null, struct not supported";
constexpr auto badBlockError = "LZ4 block is corrupted, or invalid length has been given.";

TEST(MessageTest, RequestsEndWithTheirType) {
    auto request = C2SCouple::Build("a", 0, "b", 1, -50, {7}, {3});
    const MessageBody body = EncodeRequest(request);
    EXPECT_EQ(body.at(0), 0xC9);
    EXPECT_EQ(ToUncompressedHex(body),
              "88a46c656674a161a57269676874a162ab636f75706c655479706552"
              "01ab636f75706c65547970654c00a57472656e64d0ce"
              "a96b656570536b696c6c9107a66b65657055569103a474797065cd012e");

    request.type = InnerGamePacketType::kPetSell;
    const Log::Capture log;
    EXPECT_TRUE(EncodeRequest(request).empty()) << "nothing is sent";
    EXPECT_EQ(log.Count("Can't send C2SCouple as message 304"), 1);
}

TEST(MessageTest, SomeResponsesAreBsonDocuments) {
    const auto read = []<class Answer>(Answer, const Json& document) {
        return ReadDocument<Answer>(Json::to_bson(document));
    };
    const auto password =
        read(S2CGenerateOTPResponse(), {{"otp", "k3y"}, {"expiredate", 1LL << 40}});
    EXPECT_EQ(password.otppw, "k3y");
    EXPECT_EQ(password.expireTime, 1LL << 40);
    EXPECT_EQ(read(S2CAllianceChangeLeaderResponse(), {{"leader", "b"}}).newLeader, "b");
    const auto users = read(SimpleChatUserList(), {{"id", "1"}, {"users", {"Ada", "Mo"}}});
    EXPECT_EQ(users.userAliass, (std::vector<std::string>{"Ada", "Mo"}));
    EXPECT_THROW(read(SimpleChatUserList(), {{"users", "Ada"}}), MalformedDataError);
    EXPECT_THROW(ReadDocument<SimpleChatBoardcast>(FromHex("0500")), MalformedDataError);
}

TEST(MessageTest, ResponsesContainTheirType) {
    const auto errorResponse = FromHex("82a76d657373616765a3373032a474797065cd03e7");
    EXPECT_EQ(Decode<MPSimpleIncomePacket>(errorResponse).type,
              InnerGamePacketType::kReceivedError);
    const S2CErrorResponse response(Decode<MPError>(errorResponse));
    EXPECT_EQ(response.ErrorMessage(), "702");
    EXPECT_TRUE(response.HasError());
    EXPECT_FALSE(SimpleIncomePacket().HasError());
    EXPECT_FALSE(S2CErrorResponse(MPError{""}).HasError());
    EXPECT_EQ(EncodeServerMessage(InnerGamePacketType::kReceivedError, MPError{"702"}),
              errorResponse);

    EXPECT_EQ(ToHex(EncodeServerMessage(InnerGamePacketType::kAccountTeamEdit)), "81a4747970656d");
    // The 33 keys require a long header, since a short one can only hold 15.
    EXPECT_TRUE(
        ToUncompressedHex(EncodeServerMessage(InnerGamePacketType::kAccountReceived, MPProfile()))
            .starts_with("de0021"));
}

TEST(MessageTest, BodiesOf64BytesOrMoreAreCompressed) {
    const auto encodeError = [](std::size_t textSize) {
        return EncodeServerMessage(InnerGamePacketType::kReceivedError,
                                   MPError{std::string(textSize, 'A')});
    };
    EXPECT_EQ(encodeError(44).size(), 63u);
    EXPECT_EQ(ToHex(encodeError(45)).substr(0, 22), "c90000001e63d200000040");

    std::string wrapped =
        "c90000001e63d200000040cf82a76d657373616765d92d410100"
        "1980a474797065cd03e7";
    EXPECT_EQ(Decode<MPSimpleIncomePacket>(FromHex(wrapped)).type,
              InnerGamePacketType::kReceivedError);
    EXPECT_EQ(Decode<MPError>(FromHex(wrapped)).errorMsg, std::string(45, 'A'));
    EXPECT_EQ(GetDecodeError<MPError>(wrapped + "00"), badBlockError);
}

TEST(MessageTest, InvalidCompressionHeadersAreRejected) {
    const std::string block =
        "80"
        "00";
    const std::pair<std::string, const char*> cases[] = {
        {"c90000000063d200000000" + block, badBlockError},
        {"c90000000063d2ffffffff" + block, badBlockError},
        {"c90000000063d27fffffff" + block, badBlockError},
        {"c90000000063d2000001ff" + block, badBlockError},
        {"c90000000063d200000040", badBlockError},
        {"c90000000063", "the message ends too early"},
        {"c90000000063c0", "code is invalid. code:192 format:nil"},
        // Extensions of other types are plain values, not records.
        {"c90000000262d200", "code is invalid. code:201 format:ext 32"},
        {"c9", "code is invalid. code:201 format:ext 32"},
        {"", "the message ends too early"},
    };
    for (const auto& [hex, failure] : cases)
        EXPECT_EQ(GetDecodeError<MPError>(hex), failure) << hex;
}

TEST(MessageTest, EmptyProfileContainsAllKeys) {
    const MessageBody body = Encode(MPProfile());
    const auto uncompressed = Decompress(body);
    EXPECT_EQ(uncompressed.size(), 411u);
    std::array<uint8_t, SHA256_DIGEST_LENGTH> digest;
    SHA256(uncompressed.data(), uncompressed.size(), digest.data());
    EXPECT_EQ(ToHex(digest), "bf547edb941ee7fb41d002e34df057ac36af18c0ea2a9f805a0401180256b9a2");
}

TEST(MessageTest, KeysMayBeReorderedMissingOrUnknown) {
    const std::string skills = Text("skills"), time = Text("time"), type = Text("type");
    const std::string unknown = Text("skill") + "82a161939091" + "c0c0" + "05c3";
    const std::string longKey = "d904" + Text("time").substr(2);
    for (const std::string& hex : {
             "82" + skills + "9104" + time + "ca40000000",
             "84" + type + "cd022c" + time + "02" + unknown + skills + "9104",
             "84" + skills + "c0" + time + "01" + skills + "9104" + time + "02",
             "82" + longKey + "02" + skills + "dc000104",
         }) {
        const auto input = Decode<MPPvpInputSkill>(FromHex(hex));
        EXPECT_EQ(input.list, std::vector{4}) << hex;
        EXPECT_EQ(input.time, 2) << hex;
    }
    const auto emptyInput = Decode<MPPvpInputSkill>(FromHex("81" + Text("Time") + "02"));
    EXPECT_FALSE(emptyInput.list);
    EXPECT_EQ(emptyInput.time, 0);
}

TEST(MessageTest, RepeatedKeyReplacesWholeValue) {
    const std::string ai = Text("ai"), trigger = Text("numOfTrigger"), skill = Text("enforceSkill");
    const auto init = Decode<MPBattleInitStruct>(
        FromHex("82" + ai + "81" + trigger + "05" + ai + "81" + skill + "90"));
    EXPECT_EQ(init.ai.numOfTrigger, 0);
    EXPECT_TRUE(init.ai.enforceSkill);
}

TEST(MessageTest, NilIsRejectedAsStruct) {
    EXPECT_EQ(GetDecodeError<MPError>("c0"), nilStructError);
    EXPECT_EQ(GetDecodeError<MPPlayerRank>("81" + Text("info") + "c0"), nilStructError);
    EXPECT_EQ(GetDecodeError<MPFriendStatusChangeStruct>("81" + Text("friends") + "91c0"),
              nilStructError);
    EXPECT_EQ(GetDecodeError<MPDungeonFormat>("c0"), nilStructError);

    EXPECT_FALSE(Decode<std::optional<MPResqueRivalDataList>>(FromHex("c0")));
    EXPECT_EQ(ToHex(Encode(std::optional<MPResqueRivalDataList>())), "c0");
    const auto timeReduction =
        Decode<MPKidnapReduceTimeStruct>(FromHex("81" + Text("data") + "91c0"));
    ASSERT_EQ(timeReduction.ruvos->size(), 1u);
    EXPECT_FALSE(timeReduction.ruvos->front());
}

TEST(MessageTest, UnionsIgnoreUnknownTypes) {
    const std::string join = "82" + Text("alliance");
    const std::string role = Text("role") + "02";
    const auto alliance = [&](const std::string& hex) {
        const auto response = Decode<MPAllianceJoinStruct>(FromHex(join + hex + role));
        EXPECT_EQ(response.role, 2) << hex;
        return response.allianceInfo;
    };
    EXPECT_EQ(std::get<0>(*alliance("920081" + Text("axp") + "05")).exp, 5);
    EXPECT_EQ(std::get<1>(*alliance("920181" + Text("axp") + "05")).exp, 5);
    for (const char* absent : {"c0", "9200c0", "9201c0", "920281a161939091c0c0", "92ff00"}) {
        EXPECT_FALSE(alliance(absent)) << absent;
    }
    constexpr auto invalid = "Invalid Union data was detected. Type:global::MPAllianceInfoBase";
    EXPECT_EQ(GetDecodeError<MPAllianceJoinStruct>(join + "9100" + role), invalid);
    EXPECT_EQ(GetDecodeError<RuvoUnion>("93000000"),
              "Invalid Union data was detected. Type:global::MPBaseRuvoStruct");
    EXPECT_EQ(GetDecodeError<wire::Item>("9100"),
              "Invalid Union data was detected. Type:global::Vyr.Item.Item");
}

TEST(MessageTest, PositionalRecordsMayHaveMissingOrExtraFields) {
    EXPECT_EQ(Decode<MPDungeonFormat>(FromHex("9105")).offset, 5);
    EXPECT_EQ(Decode<MPDungeonFormat>(FromHex("9405910382a161c0a16290c3")).dungeons,
              std::vector{3});

    using Info = MPAllianceInfoUpdateStruct::Info;
    const auto update = [](const std::string& hex) {
        return Decode<MPAllianceInfoUpdateStruct>(FromHex("81" + Text("values") + hex))
            .allianceInfoUpdate;
    };
    EXPECT_EQ(ToHex(Encode(Info())), "98c0c0c0c0c0c0c0c0");
    const Info changed = update("95c0a26869c0c002");
    EXPECT_EQ(changed.intro, "hi");
    EXPECT_EQ(changed.inviteMode, 2);
    EXPECT_FALSE(changed.exp);
    EXPECT_FALSE(update("90").intro);
    EXPECT_THROW(update("91a161"), MalformedDataError);
    EXPECT_EQ(update("9ac0c0c0c0c0c0c0a16190c3").leadername, "a");
}

TEST(MessageTest, InvalidUtf8IsRepaired) {
    EXPECT_EQ(Decode<MPError>(FromHex("81" + Text("message") + "a361ff62")).errorMsg, "a\uFFFDb");
}

TEST(MessageTest, MaliciousSizesDoNotExhaustMemory) {
    EXPECT_EQ(
        GetDecodeError<MPFriendStatusChangeStruct>("82a474797065cccaa7667269656e6473ddffffffff"),
        "the message ends too early");
    // A million nil creatures would take 200 times as much memory as the message.
    MessageBody body = FromHex("81" + Text("data") + "dd00100000");
    body.insert(body.end(), 1 << 20, 0xC0);
    EXPECT_THROW(Decode<MPRuvoStatusUpdateStruct>(body), MalformedDataError);
}

TEST(MessageTest, DeeplyNestedValuesAreSkipped) {
    constexpr int depth = 100'000;
    const std::pair<const char*, const char*> levels[] = {
        {"91", ""}, {"92", "c0"}, {"8105", ""}, {"82c2", "05c0"}};
    for (const auto& [opening, closing] : levels) {
        std::string hex = "83" + Text("friendid") + Text("f1") + Text("extra");
        for (int i = 0; i < depth; ++i) hex += opening;
        hex += "c0";
        for (int i = 0; i < depth; ++i) hex += closing;
        const auto change =
            Decode<MPFriendOnlineChangeStruct>(FromHex(hex + Text("online") + "c3"));
        EXPECT_EQ(change.friendid, "f1");
        EXPECT_TRUE(change.online);
    }
}

TEST(MessageTest, OnlyRegisteredTypesAreSerialised) {
    const auto* formatter = GeneratedResolver::GetFormatter<C2SCouple>();
    ASSERT_TRUE(formatter);
    EXPECT_EQ(formatter, GeneratedResolver::GetFormatter<C2SCouple>());
    EXPECT_FALSE(GeneratedResolver::GetFormatter<MPRetryDungeonStruct>());
    EXPECT_EQ(GetDecodeError<MPRetryDungeonStruct>("80"),
              "MPRetryDungeonStruct is not registered in this resolver. "
              "resolver:GeneratedResolver");
}

/// Returns the name of the enumerator, or an empty string if `type` has none.
template <InnerGamePacketType type>
std::string_view GetEnumeratorName() {
    const std::string_view text = __PRETTY_FUNCTION__;
    const std::size_t start = text.rfind("::") + 2;
    return text.find(")", text.rfind("type = ")) == text.npos
               ? text.substr(start, text.rfind("]") - start)
               : "";
}

template <std::size_t... numbers>
std::vector<std::string_view> GetEnumeratorNames(std::index_sequence<numbers...>) {
    return {GetEnumeratorName<InnerGamePacketType(numbers)>()...};
}

/// Returns the names of all types in the given `WireTypes` lists.
template <class TypeLists>
std::set<std::string_view> GetListedTypeNames() {
    std::set<std::string_view> names;
    const auto add = [&]<class... Types>(WireTypes<Types...>) {
        (names.insert(wireName<Types>), ...);
    };
    std::apply([&](auto... typeLists) { (add(typeLists), ...); }, TypeLists());
    return names;
}

TEST(MessageTest, CatalogueListsEveryMessageType) {
    const auto names = GetEnumeratorNames(std::make_index_sequence<2000>());
    for (std::size_t number = 0; number < names.size(); ++number) {
        const auto* const entry = FindCatalogueEntry(static_cast<InnerGamePacketType>(number));
        EXPECT_EQ(entry ? entry->name : "", names[number]) << "in Catalogue.cpp";
    }
    auto requests = GetListedTypeNames<AllRequests>(), records = GetListedTypeNames<AllRecords>();
    // This record must not be sent, so it isn't in any list.
    records.insert(wireName<MPRetryDungeonStruct>);
    const auto catalogue = GetMessageCatalogue();
    for (const CatalogueEntry& entry : catalogue) {
        EXPECT_TRUE(entry.request.empty() || requests.contains(entry.request))
            << entry.request << " is missing from the list at the end of its header";
        EXPECT_TRUE(entry.record.empty() || records.contains(entry.record))
            << entry.record << " is missing from the list at the end of its header";
    }
    EXPECT_TRUE(std::ranges::is_sorted(catalogue, {}, &CatalogueEntry::type));
    EXPECT_EQ(FindCatalogueEntry(InnerGamePacketType::kReceivedError)->name, "kReceivedError");
    EXPECT_FALSE(FindCatalogueEntry(InnerGamePacketType(600)));
}

TEST(MessageTest, BodyTextHidesSecrets) {
    MPProfile profile;
    profile.uuid = "account";
    profile.friends.emplace().emplace_back().emplace().uuid = "friend";
    const std::string login =
        FormatBodyText(EncodeServerMessage(InnerGamePacketType::kAccountReceived, profile));
    EXPECT_TRUE(login.starts_with(R"({"uuid":"***","alias":null,"exp":0)")) << login;
    EXPECT_NE(login.find(R"({"uuid":"friend")"), login.npos);
    EXPECT_EQ(FormatBodyText(EncodeServerMessage(InnerGamePacketType::kAccountGenerateOTPReceived,
                                                 MP_OTP{"password", 5})),
              R"({"otp":"***","expiredate":5,"type":107})");
    EXPECT_EQ(FormatBodyText(Encode(MPLobbyInvitationRejectStruct{"friend"})),
              R"({"uuid":"friend"})");
    EXPECT_EQ(FormatBodyText(FromHex("82a16191c3a162")), R"(the message ends too early)");
}

TEST(MessageTest, BodyTextTruncatesLongMessages) {
    const std::string longText(1 << 20, 'x');
    const MPLobbyInvitationRejectStruct text{longText};
    const C2SRuvoSellRequest list = C2SRuvoSellRequest::Build({100'000, "x"});
    for (const std::string& shown : {FormatBodyText(Encode(text)), FormatBodyText(Encode(list))}) {
        EXPECT_LT(shown.size(), 100'000u);
        EXPECT_TRUE(shown.ends_with("...")) << shown.substr(shown.size() - 9);
    }
}

}  // namespace
}  // namespace ruvo
