#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "base/Errors.h"
#include "base/Log.h"
#include "tests/wire/Hex.h"
#include "tests/wire/PackedJson.h"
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

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

/// Returns an encoded string in hexadecimal, for building bodies that `PackJson` can't create. In
/// these, `8N` starts a map of N entries, and `9N` starts an array of N elements.
std::string Text(std::string_view text) {
    PackWriter out;
    out.Text(text);
    return ToHex(out.Bytes());
}

template <class Record>
std::string GetDecodeError(std::span<const uint8_t> body) {
    try {
        Decode<Record>(body);
        return "none";
    } catch (const MalformedDataError& error) {
        return error.what();
    }
}

constexpr auto badBlockError = "LZ4 block is corrupted, or invalid length has been given.";

TEST(MessageTest, LongRequestsAreCompressed) {
    const MessageBody body = EncodeRequest(C2SCouple::Build("a", 0, "b", 1, -50, {7}, {3}));
    EXPECT_EQ(body.at(0), 0xC9) << "the start of a compressed body";
    EXPECT_THAT(Decompress(body), Encodes(R"({"left": "a", "right": "b", "coupleTypeR": 1,
                                              "coupleTypeL": 0, "trend": -50, "keepSkill": [7],
                                              "keepUV": [3], "type": 302})"));
}

TEST(MessageTest, RequestWithWrongTypeIsNotSent) {
    C2SCouple request;
    request.type = InnerGamePacketType::kPetSell;
    const Log::Capture log;
    EXPECT_TRUE(EncodeRequest(request).empty());
    EXPECT_EQ(log.Count("Can't send C2SCouple as message 304"), 1);
}

TEST(MessageTest, SomeResponsesAreBsonDocuments) {
    constexpr int64_t expiry = 1LL << 40;  // more than 32 bits
    const auto password = ReadDocument<S2CGenerateOTPResponse>(
        Json::to_bson({{"otp", "k3y"}, {"expiredate", expiry}}));
    EXPECT_EQ(password.otppw, "k3y");
    EXPECT_EQ(password.expireTime, expiry);

    const auto change =
        ReadDocument<S2CAllianceChangeLeaderResponse>(Json::to_bson({{"leader", "b"}}));
    EXPECT_EQ(change.newLeader, "b");

    const auto users =
        ReadDocument<SimpleChatUserList>(Json::to_bson({{"id", "1"}, {"users", {"Ada", "Mo"}}}));
    EXPECT_THAT(users.userAliass, ElementsAre("Ada", "Mo"));
}

TEST(MessageTest, InvalidBsonDocumentsAreRejected) {
    const auto textInsteadOfList = Json::to_bson({{"users", "Ada"}});
    EXPECT_THROW(ReadDocument<SimpleChatUserList>(textInsteadOfList), MalformedDataError);
    const auto incompleteSize = FromHex("0500");
    EXPECT_THROW(ReadDocument<SimpleChatBoardcast>(incompleteSize), MalformedDataError);
}

TEST(MessageTest, ServerMessagesContainTheirType) {
    const MessageBody error =
        EncodeServerMessage(InnerGamePacketType::kReceivedError, MPError{"702"});
    EXPECT_THAT(error, Encodes(R"({"message": "702", "type": 999})"));
    EXPECT_EQ(Decode<MPSimpleIncomePacket>(error).type, InnerGamePacketType::kReceivedError);

    EXPECT_THAT(EncodeServerMessage(InnerGamePacketType::kAccountTeamEdit),
                Encodes(R"({"type": 109})"));

    // Maps with more than 15 keys have a longer header.
    const MessageBody profile =
        EncodeServerMessage(InnerGamePacketType::kAccountReceived, MPProfile());
    EXPECT_THAT(ToHex(Decompress(profile)), StartsWith("de0021")) << "32 members and the type";
}

TEST(MessageTest, ErrorResponsesContainErrorCode) {
    const auto error = Decode<MPError>(PackJson(R"({"message": "702", "type": 999})"));
    EXPECT_EQ(S2CErrorResponse(error).ErrorMessage(), "702");
    EXPECT_TRUE(S2CErrorResponse(error).HasError());
    EXPECT_FALSE(S2CErrorResponse(MPError{""}).HasError());
    EXPECT_FALSE(SimpleIncomePacket().HasError());
}

/// The start of a compressed body: an extension (c9) of 30 bytes (1e) and type 99 (63). It contains
/// the original size of 64 bytes (d200000040), followed by an LZ4 block.
const std::string compressionHeader = "c90000001e63d200000040";

TEST(MessageTest, BodiesOf64BytesOrMoreAreCompressed) {
    const auto encodeError = [](std::size_t textSize) {
        return EncodeServerMessage(InnerGamePacketType::kReceivedError,
                                   MPError{std::string(textSize, 'A')});
    };
    EXPECT_EQ(encodeError(44).size(), 63u);
    EXPECT_THAT(ToHex(encodeError(45)), StartsWith(compressionHeader));
}

TEST(MessageTest, CompressedBodiesAreDecoded) {
    // An error message of 45 times the letter A.
    const std::string body =
        compressionHeader + "cf82a76d657373616765d92d4101001980a474797065cd03e7";
    EXPECT_EQ(Decode<MPSimpleIncomePacket>(FromHex(body)).type,
              InnerGamePacketType::kReceivedError);
    EXPECT_EQ(Decode<MPError>(FromHex(body)).errorMsg, std::string(45, 'A'));
    EXPECT_EQ(GetDecodeError<MPError>(FromHex(body + "00")), badBlockError) << "an extra byte";
}

TEST(MessageTest, InvalidCompressionHeadersAreRejected) {
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"size of 0", "c90000000063 d200000000 8000", badBlockError},
        {"negative size", "c90000000063 d2ffffffff 8000", badBlockError},
        {"size of 2 GB", "c90000000063 d27fffffff 8000", badBlockError},
        {"size of 511, but a block of 2 bytes can only contain 510", "c90000000063 d2000001ff 8000",
         badBlockError},
        {"no block", "c90000000063 d200000040", badBlockError},
        {"no size", "c90000000063", "the message ends too early"},
        {"nil instead of the size", "c90000000063 c0", "code is invalid. code:192 format:nil"},
        {"extension of another type", "c90000000262 d200",
         "code is invalid. code:201 format:ext 32"},
        {"incomplete extension", "c9", "code is invalid. code:201 format:ext 32"},
        {"empty body", "", "the message ends too early"},
    };
    for (const auto& [fault, hex, error] : cases) {
        EXPECT_EQ(GetDecodeError<MPError>(FromHex(hex)), error) << fault;
    }
}

TEST(MessageTest, EmptyProfileContainsAllKeys) {
    const MessageBody body = Encode(MPProfile());
    EXPECT_THAT(Decompress(body), Encodes(R"({
        "uuid": null, "alias": null, "exp": 0, "money": 0, "gems": 0, "trophies": 0,
        "ruvosCapacity": 0, "coupleRuvosCapacity": 0, "winCombos": 0, "aggressionCount": 0,
        "shieldTimeStamp": 0, "servertime": 0, "ruvos": null, "friends": null, "mails": null,
        "coupleRuvos": null, "teams": null, "myAuctionItems": null, "alliance": null,
        "allianceRole": 0, "completedDungeon": null, "resumedungeonid": 0, "resumedungeonteam": 0,
        "inventory": null, "tutorialStep": 0, "rankingHistory": null, "lastMustkippnapDate": 0,
        "finishPopupTutorial": null, "lastCoupleRecord": null, "title": 0, "quests": null,
        "conditionalDungeons": null
    })"));
}

TEST(MessageTest, KeysMayBeReorderedRepeatedOrUnknown) {
    const std::string skills = Text("skills"), time = Text("time");
    const std::pair<const char*, MessageBody> cases[] = {
        {"usual order", PackJson(R"({"skills": [4], "time": 2.0})")},
        {"reordered, with unknown keys",
         PackJson(
             R"({"type": 556, "time": 2, "skill": {"a": [[], [null], null]}, "skills": [4]})")},
        {"repeated keys",
         FromHex("84" + skills + "c0" + time + "01" + skills + "9104" + time + "02")},
        {"headers longer than necessary",
         FromHex("82" + ("d904" + time.substr(2)) + "02" + skills + "dc000104")},
    };
    for (const auto& [name, body] : cases) {
        const auto input = Decode<MPPvpInputSkill>(body);
        EXPECT_EQ(input.list, std::vector{4}) << name;
        EXPECT_EQ(input.time, 2) << name;
    }
}

TEST(MessageTest, MissingKeysLeaveDefaultValues) {
    const auto input = Decode<MPPvpInputSkill>(PackJson(R"({"Time": 2})"));
    EXPECT_FALSE(input.list);
    EXPECT_EQ(input.time, 0) << "keys are case-sensitive";
}

TEST(MessageTest, RepeatedKeyReplacesWholeValue) {
    const std::string firstValue = "81" + Text("numOfTrigger") + "05";
    const std::string secondValue = "81" + Text("enforceSkill") + "90";
    const auto init = Decode<MPBattleInitStruct>(
        FromHex("82" + Text("ai") + firstValue + Text("ai") + secondValue));
    EXPECT_EQ(init.ai.numOfTrigger, 0);
    EXPECT_TRUE(init.ai.enforceSkill);
}

TEST(MessageTest, NilIsRejectedAsStruct) {
    constexpr auto error = "typecode is null, struct not supported";
    EXPECT_EQ(GetDecodeError<MPError>(PackJson("null")), error);
    EXPECT_EQ(GetDecodeError<MPDungeonFormat>(PackJson("null")), error);
    EXPECT_EQ(GetDecodeError<MPPlayerRank>(PackJson(R"({"info": null})")), error);
    EXPECT_EQ(GetDecodeError<MPFriendStatusChangeStruct>(PackJson(R"({"friends": [null]})")),
              error);
}

TEST(MessageTest, OptionalStructsMayBeNil) {
    using OptionalRivals = std::optional<MPResqueRivalDataList>;
    EXPECT_FALSE(Decode<OptionalRivals>(PackJson("null")));
    EXPECT_THAT(Encode(OptionalRivals()), Encodes("null"));

    const auto timeReduction = Decode<MPKidnapReduceTimeStruct>(PackJson(R"({"data": [null]})"));
    ASSERT_EQ(timeReduction.ruvos->size(), 1u);
    EXPECT_FALSE(timeReduction.ruvos->front());
}

TEST(MessageTest, UnionsIgnoreUnknownTypes) {
    const auto readAlliance = [](const std::string& json) {
        const auto response =
            Decode<MPAllianceJoinStruct>(PackJson(R"({"alliance": )" + json + R"(, "role": 2})"));
        EXPECT_EQ(response.role, 2) << "after " << json;
        return response.allianceInfo;
    };
    EXPECT_EQ(std::get<0>(*readAlliance(R"([0, {"axp": 5}])")).exp, 5);
    EXPECT_EQ(std::get<1>(*readAlliance(R"([1, {"axp": 5}])")).exp, 5);
    for (const char* const json :
         {"null", "[0, null]", "[1, null]", R"([2, {"a": [[], [null], null]}])", "[-1, 0]"}) {
        EXPECT_FALSE(readAlliance(json)) << json;
    }
}

TEST(MessageTest, UnionsMustHaveTwoElements) {
    EXPECT_EQ(GetDecodeError<MPAllianceJoinStruct>(PackJson(R"({"alliance": [0], "role": 2})")),
              "Invalid Union data was detected. Type:global::MPAllianceInfoBase");
    EXPECT_EQ(GetDecodeError<RuvoUnion>(PackJson("[0, 0, 0]")),
              "Invalid Union data was detected. Type:global::MPBaseRuvoStruct");
    EXPECT_EQ(GetDecodeError<wire::Item>(PackJson("[0]")),
              "Invalid Union data was detected. Type:global::Vyr.Item.Item");
}

TEST(MessageTest, PositionalRecordsMayHaveMissingOrExtraFields) {
    EXPECT_EQ(Decode<MPDungeonFormat>(PackJson("[5]")).offset, 5);
    const auto extraFields = PackJson(R"([5, [3], {"a": null, "b": []}, true])");
    EXPECT_EQ(Decode<MPDungeonFormat>(extraFields).dungeons, std::vector{3});
}

/// Decodes an alliance update with the given values, a JSON array.
MPAllianceInfoUpdateStruct::Info DecodeAllianceUpdate(const std::string& values) {
    const auto body = PackJson(R"({"values": )" + values + "}");
    return Decode<MPAllianceInfoUpdateStruct>(body).allianceInfoUpdate;
}

TEST(MessageTest, AllianceUpdateContainsOnlyChanges) {
    EXPECT_THAT(Encode(MPAllianceInfoUpdateStruct::Info()),
                Encodes("[null, null, null, null, null, null, null, null]"));

    const auto changes = DecodeAllianceUpdate(R"([null, "hi", null, null, 2])");
    EXPECT_EQ(changes.intro, "hi");
    EXPECT_EQ(changes.inviteMode, 2);
    EXPECT_FALSE(changes.exp);
}

TEST(MessageTest, AllianceUpdateMayHaveMissingOrExtraValues) {
    EXPECT_FALSE(DecodeAllianceUpdate("[]").intro);
    const auto extraValues = R"([null, null, null, null, null, null, null, "a", [], true])";
    EXPECT_EQ(DecodeAllianceUpdate(extraValues).leadername, "a");
}

TEST(MessageTest, UnusedValueOfAllianceUpdateMustBeNil) {
    EXPECT_THROW(DecodeAllianceUpdate(R"(["a"])"), MalformedDataError);
}

TEST(MessageTest, InvalidUtf8IsRepaired) {
    const auto body = FromHex("81" + Text("message") + Text("a\377b"));
    EXPECT_EQ(Decode<MPError>(body).errorMsg, "a\uFFFDb");
}

TEST(MessageTest, MaliciousSizesDoNotExhaustMemory) {
    const std::string hugeArray = "ddffffffff";
    // The record has no member for the type, 202, so the reader skips it.
    const std::string unknownMember = Text("type") + "ccca";
    EXPECT_EQ(GetDecodeError<MPFriendStatusChangeStruct>(
                  FromHex("82" + unknownMember + Text("friends") + hugeArray)),
              "the message ends too early");

    // A million nil creatures would take 200 times as much memory as the message.
    MessageBody body = FromHex("81" + Text("data") + "dd00100000");
    body.insert(body.end(), 1 << 20, 0xC0);
    EXPECT_THROW(Decode<MPRuvoStatusUpdateStruct>(body), MalformedDataError);
}

TEST(MessageTest, DeeplyNestedValuesAreSkipped) {
    // With this depth, a recursive function would overflow the stack.
    constexpr int depth = 100'000;
    const auto repeat = [](std::string_view text) {
        std::string repeatedText;
        for (int i = 0; i < depth; ++i) repeatedText += text;
        return repeatedText;
    };
    const std::tuple<const char*, const char*, const char*> levels[] = {
        {"arrays", "91", ""},
        {"arrays with another element", "92", "c0"},
        {"maps", "8105", ""},
        {"maps with another entry", "82c2", "05c0"},
    };
    for (const auto& [name, opening, closing] : levels) {
        const std::string nestedValue = repeat(opening) + "c0" + repeat(closing);
        const auto change = Decode<MPFriendOnlineChangeStruct>(
            FromHex("83" + Text("friendid") + Text("f1") + Text("extra") + nestedValue +
                    Text("online") + "c3"));
        EXPECT_EQ(change.friendid, "f1") << name;
        EXPECT_TRUE(change.online) << name;
    }
}

TEST(MessageTest, OnlyRegisteredTypesAreSerialised) {
    const auto* formatter = GeneratedResolver::GetFormatter<C2SCouple>();
    ASSERT_TRUE(formatter);
    EXPECT_EQ(formatter, GeneratedResolver::GetFormatter<C2SCouple>());
    EXPECT_FALSE(GeneratedResolver::GetFormatter<MPRetryDungeonStruct>());
    EXPECT_EQ(GetDecodeError<MPRetryDungeonStruct>(PackJson("{}")),
              "MPRetryDungeonStruct is not registered in this resolver. "
              "resolver:GeneratedResolver");
}

/// Returns the name of the enumerator, or an empty string if `type` has none. The compiler writes
/// such types as "(ruvo::InnerGamePacketType)600".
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
        EXPECT_EQ(entry ? entry->name : "", names[number])
            << "for type " << number << " in Catalogue.cpp";
    }
    EXPECT_TRUE(std::ranges::is_sorted(GetMessageCatalogue(), {}, &CatalogueEntry::type));

    // Makes sure that the compiler's names of the enumerators are read correctly.
    EXPECT_EQ(FindCatalogueEntry(InnerGamePacketType::kReceivedError)->name, "kReceivedError");
    EXPECT_FALSE(FindCatalogueEntry(InnerGamePacketType(600)));
}

TEST(MessageTest, ClassesInCatalogueAreRegistered) {
    const auto requests = GetListedTypeNames<AllRequests>();
    auto records = GetListedTypeNames<AllRecords>();
    // This record must not be sent, so it isn't in any list.
    records.insert(wireName<MPRetryDungeonStruct>);
    for (const CatalogueEntry& entry : GetMessageCatalogue()) {
        EXPECT_TRUE(entry.request.empty() || requests.contains(entry.request))
            << entry.request << " is missing from the list at the end of its header";
        EXPECT_TRUE(entry.record.empty() || records.contains(entry.record))
            << entry.record << " is missing from the list at the end of its header";
    }
}

TEST(MessageTest, BodyTextHidesSecrets) {
    MPProfile profile;
    profile.uuid = "account";
    profile.friends.emplace().emplace_back().emplace().uuid = "friend";
    const std::string login =
        FormatBodyText(EncodeServerMessage(InnerGamePacketType::kAccountReceived, profile));
    EXPECT_THAT(login, StartsWith(R"({"uuid":"***","alias":null,"exp":0)"));
    EXPECT_THAT(login, HasSubstr(R"({"uuid":"friend")")) << "only the player's own ID is secret";

    EXPECT_EQ(FormatBodyText(EncodeServerMessage(InnerGamePacketType::kAccountGenerateOTPReceived,
                                                 MP_OTP{"password", 5})),
              R"({"otp":"***","expiredate":5,"type":107})");
    EXPECT_EQ(FormatBodyText(Encode(MPLobbyInvitationRejectStruct{"friend"})),
              R"({"uuid":"friend"})");
}

TEST(MessageTest, BodyTextReportsMalformedMessages) {
    const auto missingValue = FromHex("82" + Text("a") + "91c3" + Text("b"));
    EXPECT_EQ(FormatBodyText(missingValue), "the message ends too early");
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
