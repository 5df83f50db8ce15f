#include <gmock/gmock.h>

#include <cstdlib>
#include <ctime>

#include "base/DateTime.h"
#include "base/Numbers.h"
#include "base/OneLine.h"
#include "base/Text.h"

namespace ruvo {
namespace {

using testing::AllOf;
using testing::EndsWith;
using testing::StartsWith;

TEST(Format, ReplacesPlaceholdersByIndex) {
    EXPECT_EQ(Format("{1}, {0} and {1}", "a", "b"), "b, a and b");
}

TEST(Format, KeepsPlaceholdersWithoutArgument) {
    EXPECT_EQ(Format("{0} {1}", "a"), "a {1}");
}

TEST(Format, DoubledBracesAreEscaped) {
    EXPECT_EQ(Format("{{{0}}}", 1), "{1}");
}

TEST(Format, HidesRoundingErrorsOfFloats) {
    EXPECT_EQ(Format("{0}", 0.6f * 100), "60") << "the exact product is 60.000004";
    EXPECT_EQ(Format("{0}", 0.125f * 100), "12.5");
    EXPECT_EQ(Format("{0}", 0.1f), "0.1") << "the exact value is 0.100000001";
}

TEST(Format, FollowsNumberPattern) {
    const struct {
        const char* rule;
        const char* placeholder;
        FormatArgument value;
        const char* expected;
    } cases[] = {
        {"N adds thousands separators", "{0:N0}", 1234567, "1,234,567"},
        {"a comma adds thousands separators", "{0:#,0.0}", 1234.5, "1,234.5"},
        {"F specifies the number of decimals", "{0:F2}", 3.14159, "3.14"},
        {"numbers are rounded as they are written", "{0:F2}", 9.995, "10.00"},
        {"D specifies the minimum number of digits", "{0:D3}", 5, "005"},
        {"0 is always a digit", "{0:00}", 7, "07"},
        {"# hides trailing zeros", "{0:0.##}", 0.5f, "0.5"},
        {"# limits the number of decimals", "{0:0.##}", 12.3456, "12.35"},
        {"# hides a zero", "{0:#}", 0, ""},
        {"positive ties are rounded up", "{0:N0}", 2.5, "3"},
        {"negative ties are rounded down", "{0:0}", -2.5, "-3"},
        {"zero has no sign", "{0:0}", -0.2, "0"},
        {"the smallest integer has a sign", "{0:0}", INT64_MIN, "-9223372036854775808"},
    };
    for (const auto& [rule, placeholder, value, expected] : cases) {
        EXPECT_EQ(Format(placeholder, value), expected) << rule;
    }
}

TEST(Text, RepairReplacesEachInvalidSequence) {
    const std::string invalidByte = "\xFF", incompleteCharacter = "\xE4\xB8";
    EXPECT_EQ(RepairUtf8("é" + invalidByte + incompleteCharacter + "z"), "é\uFFFD\uFFFDz");
}

constexpr std::pair<const char*, const char*> invalidTexts[] = {
    {"an unnecessarily long encoding", "\xC0\x80"},
    {"half of a surrogate pair", "\xED\xA0\x80"},
    {"a character beyond U+10FFFF", "\xF4\x90\x80\x80"},
    {"an incomplete character", "\xE4\xB8"},
};

TEST(Text, InvalidUtf8IsDetected) {
    for (const auto& [name, text] : invalidTexts) EXPECT_FALSE(IsValidUtf8(text)) << name;
}

TEST(Text, RepairChangesOnlyInvalidUtf8) {
    for (const auto& [name, text] : invalidTexts) {
        const std::string repaired = RepairUtf8("a" + std::string(text) + "b");
        EXPECT_TRUE(IsValidUtf8(repaired)) << name;
        EXPECT_THAT(repaired, AllOf(StartsWith("a"), EndsWith("b"))) << name;
    }
}

TEST(Text, Utf16LengthCountsSurrogates) {
    EXPECT_EQ(Utf16Length("aé土😀"), 3 + 2);
}

TEST(Text, ToOneLineReplacesBreaksAndControlCharacters) {
    const std::pair<const char*, const char*> replacedCharacters[] = {
        {"carriage return", "\r"},    {"line feed", "\n"},
        {"next line", "\u0085"},      {"line separator", "\u2028"},
        {"escape character", "\x1B"}, {"right-to-left override", "\u202E"},
    };
    for (const auto& [name, character] : replacedCharacters) {
        EXPECT_EQ(ToOneLine(Format("a{0}b", character)), "a b") << name;
    }
}

TEST(Text, ToOneLineKeepsWordsAndEmojis) {
    // Joiners (U+200C and U+200D) are part of some words and emojis.
    for (const char* text : {"土豆 é", "می\u200Cشود", "👨\u200D👩\u200D👧"}) {
        EXPECT_EQ(ToOneLine(text), text);
    }
}

TEST(Text, WhitespaceAndFormattingCharactersAreInvisible) {
    const std::pair<const char*, const char*> invisibleCharacters[] = {
        {"normal space", "\u0020"},       {"em space", "\u2003"},
        {"ideographic space", "\u3000"},  {"zero-width space", "\u200B"},
        {"word joiner", "\u2060"},        {"soft hyphen", "\u00AD"},
        {"Arabic letter mark", "\u061C"}, {"text direction", "\u202A"},
        {"Hangul filler", "\u3164"},
    };
    for (const auto& [name, character] : invisibleCharacters) {
        EXPECT_FALSE(HasVisibleCharacters(character)) << name;
    }
}

TEST(Text, OneVisibleCharacterIsEnough) {
    constexpr const char* zeroWidthSpaceAndDot = "\u200B.";
    constexpr const char* thumbWithSkinTone = "👍🏽";
    EXPECT_TRUE(HasVisibleCharacters(zeroWidthSpaceAndDot));
    EXPECT_TRUE(HasVisibleCharacters(thumbWithSkinTone));
}

TEST(Text, TrimRemovesInvisibleCharacters) {
    // U+2060 is a word joiner.
    EXPECT_EQ(Trim("\u2060 a b \u2060 "), "a b");
}

TEST(Text, TrimsLongRunsOfWhitespace) {
    // With quadratic run time, this would take minutes.
    const std::string whitespace(1'000'000, ' ');
    EXPECT_EQ(Trim(whitespace + "a b" + whitespace), "a b");
}

TEST(Text, ParsesIntegersFromUserInput) {
    EXPECT_EQ(ParseInteger("500"), 500);
    EXPECT_EQ(ParseInteger("+500"), 500);
    EXPECT_EQ(ParseInteger(" 500\n"), 500);
    EXPECT_EQ(ParseInteger("500\u200E"), 500) << "invisible characters should be ignored";
    EXPECT_EQ(ParseInteger("５００"), 500) << "full-width digits should be accepted";
}

TEST(Text, RejectsInputThatIsNotAnInteger) {
    for (const char* input : {"", " ", "+-5", "5.0", "5 0", "99999999999999999999"}) {
        EXPECT_EQ(ParseInteger(input), std::nullopt) << '"' << input << '"';
    }
}

TEST(Numbers, RoundHalfEvenRoundsTiesToEvenNumber) {
    EXPECT_EQ(RoundHalfEven(2.5f), 2);
    EXPECT_EQ(RoundHalfEven(3.5f), 4);
}

TEST(Numbers, RoundHalfAwayRoundsTiesAwayFromZero) {
    EXPECT_EQ(RoundHalfAway(2.5f), 3);
    EXPECT_EQ(RoundHalfAway(-2.5f), -3);
}

TEST(Numbers, TruncateRoundsTowardsZero) {
    EXPECT_EQ(Truncate(1.9f), 1);
    EXPECT_EQ(Truncate(-1.9f), -1);
}

TEST(Numbers, RoundingSaturatesAtTypeLimits) {
    EXPECT_EQ(Ceil(1e20f), INT32_MAX);
    EXPECT_EQ(Floor<int64_t>(-1e30), INT64_MIN);
}

TEST(Numbers, NaNIsRoundedToZero) {
    EXPECT_EQ(Floor(std::nanf("")), 0);
}

TEST(DateTime, ConvertsCalendarDateToTicks) {
    // As printed by `date -u -d @1234567890`.
    const DateTime date = DateTime::FromCalendarFields({2009, 2, 13, 23, 31, 30});
    EXPECT_EQ(date.ticks - DateTime::unixEpochTicks, 1'234'567'890 * TimeSpan::ticksPerSecond);
}

TEST(DateTime, MarchFollowsLeapDay) {
    constexpr TimeSpan oneSecond = {TimeSpan::ticksPerSecond};
    const DateTime endOfLeapDay = DateTime::FromCalendarFields({2024, 2, 29, 23, 59, 59});
    EXPECT_EQ((endOfLeapDay + oneSecond).GetCalendarFields().month, 3);
}

TEST(DateTime, DefaultIsInYearOne) {
    EXPECT_EQ(DateTime{}.GetCalendarFields().year, 1);
}

/// A fixture in which the device's time zone is EST, five hours behind UTC.
struct LocalTime : testing::Test {
    LocalTime() {
        setenv("TZ", "EST5", 1);
        tzset();
    }
    ~LocalTime() override {
        unsetenv("TZ");
        tzset();
    }
};

TEST_F(LocalTime, ConvertsBackToUtc) {
    const DateTime noon = DateTime::FromCalendarFields({2024, 2, 29, 12, 0, 0});
    const DateTime localTime = noon.ToLocal();
    EXPECT_EQ(localTime.GetCalendarFields().hour, 12 - 5);
    EXPECT_EQ(localTime.ToUtc(), noon);
}

}  // namespace
}  // namespace ruvo
