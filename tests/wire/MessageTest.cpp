#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "base/Errors.h"
#include "base/Log.h"
#include "tests/wire/Hex.h"
#include "tests/wire/PackedJson.h"
#include "tests/wire/TypeLists.h"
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

// These functions encode values in hexadecimal, for bodies that `PackJson` can't create.

std::string Text(std::string_view text) {
    PackWriter out;
    out.Text(text);
    return ToHex(out.Bytes());
}

/// Encodes a map, which can contain the same key twice. The values must be encoded already.
std::string Map(const std::vector<std::pair<std::string_view, std::string>>& entries) {
    PackWriter header;
    header.MapHeader(entries.size());
    std::string map = ToHex(header.Bytes());
    for (const auto& [key, value] : entries) map += Text(key) + value;
    return map;
}

std::string Repeat(std::string_view text, int count) {
    std::string repeatedText;
    for (int i = 0; i < count; ++i) repeatedText += text;
    return repeatedText;
}

const std::string nil = "c0", one = "01", two = "02", emptyArray = "90", arrayOf4 = "9104";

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

TEST(MessageTest, PasswordIsReadFromBson) {
    constexpr int64_t moreThan32Bits = 1LL << 40;
    const auto response = ReadDocument<S2CGenerateOTPResponse>(
        Json::to_bson({{"otp", "k3y"}, {"expiredate", moreThan32Bits}}));
    EXPECT_EQ(response.otppw, "k3y");
    EXPECT_EQ(response.expireTime, moreThan32Bits);
}

TEST(MessageTest, NewLeaderIsReadFromBson) {
    const auto response =
        ReadDocument<S2CAllianceChangeLeaderResponse>(Json::to_bson({{"leader", "b"}}));
    EXPECT_EQ(response.newLeader, "b");
}

TEST(MessageTest, ChatUsersAreReadFromBson) {
    const auto response =
        ReadDocument<SimpleChatUserList>(Json::to_bson({{"id", "1"}, {"users", {"Ada", "Mo"}}}));
    EXPECT_THAT(response.userAliass, ElementsAre("Ada", "Mo"));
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
}

TEST(MessageTest, ServerMessagesMayConsistOfTypeOnly) {
    EXPECT_THAT(EncodeServerMessage(InnerGamePacketType::kAccountTeamEdit),
                Encodes(R"({"type": 109})"));
}

TEST(MessageTest, ServerMessagesMayHaveManyMembers) {
    const MessageBody body =
        EncodeServerMessage(InnerGamePacketType::kAccountReceived, MPProfile());
    const std::string headerFor33Entries = "de0021";
    EXPECT_THAT(ToHex(Decompress(body)), StartsWith(headerFor33Entries))
        << "32 members and the type";
}

TEST(MessageTest, ErrorResponsesContainErrorCode) {
    const auto error = Decode<MPError>(PackJson(R"({"message": "702", "type": 999})"));
    EXPECT_EQ(S2CErrorResponse(error).ErrorMessage(), "702");
}

TEST(MessageTest, OnlyResponsesWithCodeAreErrors) {
    EXPECT_TRUE(S2CErrorResponse(MPError{"702"}).HasError());
    EXPECT_FALSE(S2CErrorResponse(MPError{""}).HasError());
    EXPECT_FALSE(SimpleIncomePacket().HasError());
}

/// The start of a compressed body: an extension (c9) of 30 bytes (1e) and type 99 (63). It contains
/// the original size of 64 bytes (d200000040), followed by an LZ4 block.
const std::string compressionHeader = "c90000001e63d200000040";

TEST(MessageTest, BodiesOf64BytesOrMoreAreCompressed) {
    const auto encodeError = [](std::size_t uncompressedSize) {
        constexpr std::size_t sizeWithoutLetters = 19;
        return EncodeServerMessage(
            InnerGamePacketType::kReceivedError,
            MPError{std::string(uncompressedSize - sizeWithoutLetters, 'A')});
    };
    EXPECT_EQ(encodeError(63).size(), 63u);
    EXPECT_THAT(ToHex(encodeError(64)), StartsWith(compressionHeader));
}

/// A compressed error message, which consists of 45 times the letter A.
const std::string compressedError =
    compressionHeader + "cf82a76d657373616765d92d4101001980a474797065cd03e7";

TEST(MessageTest, CompressedBodiesAreDecoded) {
    const auto body = FromHex(compressedError);
    EXPECT_EQ(Decode<MPSimpleIncomePacket>(body).type, InnerGamePacketType::kReceivedError);
    EXPECT_EQ(Decode<MPError>(body).errorMsg, std::string(45, 'A'));
}

TEST(MessageTest, CompressedBodiesHaveNoExtraBytes) {
    EXPECT_EQ(GetDecodeError<MPError>(FromHex(compressedError + "00")), badBlockError);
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

void ExpectSkill4AtTime2(std::span<const uint8_t> body) {
    const auto input = Decode<MPPvpInputSkill>(body);
    EXPECT_EQ(input.list, std::vector{4});
    EXPECT_EQ(input.time, 2);
}

TEST(MessageTest, KeysMayHaveAnyOrder) {
    ExpectSkill4AtTime2(PackJson(R"({"skills": [4], "time": 2.0})"));
    ExpectSkill4AtTime2(PackJson(R"({"time": 2.0, "skills": [4]})"));
}

TEST(MessageTest, UnknownKeysAreSkipped) {
    ExpectSkill4AtTime2(
        PackJson(R"({"type": 556, "time": 2, "skill": {"a": [[], [null], null]}, "skills": [4]})"));
}

TEST(MessageTest, HeadersMayBeLongerThanNecessary) {
    // The shortest headers would be "a4" for the text, and "91" for the array.
    const std::string time = "d904 74696d65", longArrayOf4 = "dc0001 04";
    ExpectSkill4AtTime2(FromHex("82" + time + two + Text("skills") + longArrayOf4));
}

TEST(MessageTest, MissingKeysLeaveDefaultValues) {
    const auto input = Decode<MPPvpInputSkill>(PackJson("{}"));
    EXPECT_FALSE(input.list);
    EXPECT_EQ(input.time, 0);
}

TEST(MessageTest, KeysAreCaseSensitive) {
    EXPECT_EQ(Decode<MPPvpInputSkill>(PackJson(R"({"Time": 2})")).time, 0);
}

TEST(MessageTest, LastValueOfRepeatedKeyCounts) {
    ExpectSkill4AtTime2(
        FromHex(Map({{"skills", nil}, {"time", one}, {"skills", arrayOf4}, {"time", two}})));
}

TEST(MessageTest, RepeatedKeyReplacesWholeStruct) {
    const std::string firstValue = Map({{"numOfTrigger", one}});
    const std::string secondValue = Map({{"enforceSkill", emptyArray}});
    const auto init =
        Decode<MPBattleInitStruct>(FromHex(Map({{"ai", firstValue}, {"ai", secondValue}})));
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
}

TEST(MessageTest, ListsMayContainNil) {
    const auto timeReduction = Decode<MPKidnapReduceTimeStruct>(PackJson(R"({"data": [null]})"));
    ASSERT_EQ(timeReduction.ruvos->size(), 1u);
    EXPECT_FALSE(timeReduction.ruvos->front());
}

/// Decodes a message that contains an alliance, and another value after it.
MPAllianceJoinStruct DecodeAlliance(const std::string& json) {
    return Decode<MPAllianceJoinStruct>(PackJson(R"({"alliance": )" + json + R"(, "role": 2})"));
}

TEST(MessageTest, UnionsStartWithIndexOfType) {
    const auto shortInfo = DecodeAlliance(R"([0, {"axp": 5}])").allianceInfo;
    EXPECT_EQ(std::get<MPSimpleAllianceInfoStruct>(*shortInfo).exp, 5);
    const auto fullInfo = DecodeAlliance(R"([1, {"axp": 5}])").allianceInfo;
    EXPECT_EQ(std::get<MPAllianceInfo>(*fullInfo).exp, 5);
}

TEST(MessageTest, UnknownUnionsAreSkipped) {
    for (const char* const alliance :
         {"null", "[0, null]", "[1, null]", R"([2, {"a": [[], [null], null]}])", "[-1, 0]"}) {
        const MPAllianceJoinStruct response = DecodeAlliance(alliance);
        EXPECT_FALSE(response.allianceInfo) << alliance;
        EXPECT_EQ(response.role, 2) << "after " << alliance;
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

TEST(MessageTest, UnchangedValuesOfAllianceAreNil) {
    EXPECT_THAT(Encode(MPAllianceInfoUpdateStruct::Info()),
                Encodes("[null, null, null, null, null, null, null, null]"));
}

TEST(MessageTest, AllianceUpdateIsReadByPosition) {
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
    const auto body = FromHex(Map({{"message", Text("a\377b")}}));
    EXPECT_EQ(Decode<MPError>(body).errorMsg, "a\uFFFDb");
}

TEST(MessageTest, AnnouncedSizeDoesNotExhaustMemory) {
    const std::string hugeArray = "ddffffffff";
    EXPECT_EQ(GetDecodeError<MPFriendStatusChangeStruct>(FromHex(Map({{"friends", hugeArray}}))),
              "the message ends too early");
}

TEST(MessageTest, NilCreaturesDoNotExhaustMemory) {
    // In memory, each creature takes 200 times as much space as nil in the message.
    constexpr std::size_t count = 1 << 20;
    PackWriter out;
    out.MapHeader(1);
    out.Text("data");
    out.ArrayHeader(count);
    for (std::size_t i = 0; i < count; ++i) out.Nil();
    EXPECT_THROW(Decode<MPRuvoStatusUpdateStruct>(out.Bytes()), MalformedDataError);
}

TEST(MessageTest, DeeplyNestedValuesAreSkipped) {
    // With this depth, a recursive function would overflow the stack.
    constexpr int depth = 100'000;
    const struct {
        std::string_view name, before, after;
    } levels[] = {
        {"[...]", "91", ""},
        {"[..., nil]", "92", "c0"},
        {"{5: ...}", "8105", ""},
        {"{false: ..., 5: nil}", "82c2", "05c0"},
    };
    for (const auto& [name, before, after] : levels) {
        const std::string nestedValue = Repeat(before, depth) + nil + Repeat(after, depth);
        const auto input =
            Decode<MPPvpInputSkill>(FromHex(Map({{"extra", nestedValue}, {"time", two}})));
        EXPECT_EQ(input.time, 2) << "after nested " << name;
    }
}

TEST(MessageTest, OnlyRegisteredTypesAreSerialised) {
    EXPECT_TRUE(GeneratedResolver::GetFormatter<C2SCouple>());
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

TEST(MessageTest, CatalogueListsEveryMessageType) {
    const auto names = GetEnumeratorNames(std::make_index_sequence<2000>());
    for (std::size_t number = 0; number < names.size(); ++number) {
        const auto* const entry = FindCatalogueEntry(static_cast<InnerGamePacketType>(number));
        EXPECT_EQ(entry ? entry->name : "", names[number])
            << "for type " << number << " in Catalogue.cpp";
    }
}

TEST(MessageTest, CatalogueContainsOnlyKnownTypes) {
    constexpr InnerGamePacketType unknownType{600};
    const auto* const knownEntry = FindCatalogueEntry(InnerGamePacketType::kReceivedError);
    ASSERT_TRUE(knownEntry);
    EXPECT_EQ(knownEntry->name, "kReceivedError");
    EXPECT_FALSE(FindCatalogueEntry(unknownType));
}

TEST(MessageTest, CatalogueIsSorted) {
    EXPECT_TRUE(std::ranges::is_sorted(GetMessageCatalogue(), {}, &CatalogueEntry::type));
}

template <class TypeLists>
std::set<std::string_view> GetListedTypeNames() {
    std::set<std::string_view> names;
    ForEachType<TypeLists>(
        [&]<class Type>(std::type_identity<Type>) { names.insert(wireName<Type>); });
    return names;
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

TEST(MessageTest, BodyTextHidesOnlyPlayersOwnId) {
    MPFriendStruct friendOfPlayer;
    friendOfPlayer.uuid = "friend";
    MPProfile profile;
    profile.uuid = "account";
    profile.friends = {{friendOfPlayer}};
    const std::string text =
        FormatBodyText(EncodeServerMessage(InnerGamePacketType::kAccountReceived, profile));
    EXPECT_THAT(text, StartsWith(R"({"uuid":"***","alias":null,"exp":0)"));
    EXPECT_THAT(text, HasSubstr(R"({"uuid":"friend")"));
}

TEST(MessageTest, BodyTextHidesPassword) {
    EXPECT_EQ(FormatBodyText(EncodeServerMessage(InnerGamePacketType::kAccountGenerateOTPReceived,
                                                 MP_OTP{"password", 5})),
              R"({"otp":"***","expiredate":5,"type":107})");
}

TEST(MessageTest, BodyTextShowsOtherPlayersId) {
    EXPECT_EQ(FormatBodyText(Encode(MPLobbyInvitationRejectStruct{"friend"})),
              R"({"uuid":"friend"})");
}

TEST(MessageTest, BodyTextReportsMalformedMessages) {
    const std::string missingValue;
    EXPECT_EQ(FormatBodyText(FromHex(Map({{"a", one}, {"b", missingValue}}))),
              "the message ends too early");
}

bool IsTruncated(const std::string& text) {
    return text.size() < 100'000 && text.ends_with("...");
}

TEST(MessageTest, BodyTextWithLongStringIsTruncated) {
    const std::string longString(1 << 20, 'x');
    EXPECT_TRUE(IsTruncated(FormatBodyText(Encode(MPLobbyInvitationRejectStruct{longString}))));
}

TEST(MessageTest, BodyTextWithLongListIsTruncated) {
    const std::vector<NullableText> longList(100'000, "x");
    EXPECT_TRUE(IsTruncated(FormatBodyText(Encode(C2SRuvoSellRequest::Build(longList)))));
}

}  // namespace
}  // namespace ruvo
