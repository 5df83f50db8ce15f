#include <gtest/gtest.h>

#include "base/DateTime.h"
#include "base/Numbers.h"
#include "base/OneLine.h"
#include "base/Text.h"

namespace ruvo {
namespace {

TEST(Text, ReplacesPlaceholders) {
    EXPECT_EQ(Format("{1}: {0:00} of {0}, {2}", 7, "x"), "x: 07 of 7, {2}");
    EXPECT_EQ(Format("{{{0}}}", 1), "{1}");
    EXPECT_EQ(Format("{0}% {1}%", 0.6f * 100, 0.125f * 100), "60% 12.5%");
}

TEST(Text, FormatsNumbersByPattern) {
    const struct {
        FormatArgument value;
        const char* pattern;
        const char* expected;
    } cases[] = {
        {1234567, "N0", "1,234,567"},
        {2.5, "N0", "3"},
        {-2.5, "0", "-3"},
        {-0.2, "0", "0"},
        {0.5f, "0.##", "0.5"},
        {12.3456, "0.##", "12.35"},
        {0.1f, "", "0.1"},
        {9.995, "F2", "10.00"},
        {5, "D3", "005"},
        {1234.5, "#,0.0", "1,234.5"},
        {0, "#", ""},
        {std::numeric_limits<int64_t>::min(), "0", "-9223372036854775808"},
    };
    for (const auto& [value, pattern, expected] : cases) {
        EXPECT_EQ(value.Show(pattern), expected) << "with the pattern \"" << pattern << '"';
    }
}

TEST(Text, RepairsInvalidUtf8) {
    EXPECT_EQ(RepairUtf8("a\xC3\xA9\xFF\xE4\xB8z"), "aé\uFFFD\uFFFDz");
    const std::pair<const char*, const char*> invalidTexts[] = {
        {"an unnecessarily long encoding", "\xC0\x80"},
        {"half of a surrogate pair", "\xED\xA0\x80"},
        {"a character beyond U+10FFFF", "\xF4\x90\x80\x80"},
        {"an incomplete character", "\xE4\xB8"},
    };
    for (const auto& [name, text] : invalidTexts) {
        EXPECT_FALSE(IsValidUtf8(text)) << name;
        EXPECT_TRUE(IsValidUtf8(RepairUtf8(text))) << name;
    }
}

TEST(Text, Utf16LengthCountsSurrogates) {
    EXPECT_EQ(Utf16Length("aé土😀"), 3 + 2);
}

TEST(Text, ReplacesLineBreaksAndControlCharacters) {
    EXPECT_EQ(ToOneLine("a\r\nb\u2028c\u0085\u202Ed\x1B"), "a  b c  d ");
    // Joiners are part of some emojis and words.
    for (const char* joined : {"👨\u200D👩\u200D👧", "می\u200Cشود", "土豆 é"}) {
        EXPECT_EQ(ToOneLine(joined), joined);
    }
}

TEST(Text, DetectsTextWithoutVisibleCharacters) {
    EXPECT_FALSE(HasVisibleCharacters(" \u3000\u2003\u00AD\u061C\u200B\u202A\u2060\u3164"));
    for (const char* text : {"\u202A.", "👍🏽"}) EXPECT_TRUE(HasVisibleCharacters(text)) << text;
}

TEST(Text, TrimsLongRunsOfWhitespace) {
    const std::string whitespace(1'000'000, ' ');
    EXPECT_EQ(Trim(whitespace + "a b\u2060" + whitespace), "a b");
}

TEST(Text, ParsesIntegersFromUserInput) {
    EXPECT_EQ(ParseInteger(" +500\u200e\n"), 500);
    EXPECT_EQ(ParseInteger("５０"), 50);
    for (const char* const none : {"", " ", "+-5", "5.0", "5 0", "99999999999999999999"}) {
        EXPECT_FALSE(ParseInteger(none)) << none;
    }
}

TEST(Numbers, CanBeRoundedInSeveralWays) {
    EXPECT_EQ(RoundHalfEven(2.5f), 2);
    EXPECT_EQ(RoundHalfAway(2.5f), 3);
    EXPECT_EQ(Truncate(-1.9f), -1);
}

TEST(Numbers, RoundingSaturatesAtTypeLimits) {
    EXPECT_EQ(Ceil(1e20f), std::numeric_limits<int32_t>::max());
    EXPECT_EQ(Floor<int64_t>(-1e30), std::numeric_limits<int64_t>::min());
    EXPECT_EQ(Floor(std::nanf("")), 0);
}

TEST(DateTime, ConvertsToAndFromCalendarDates) {
    constexpr int64_t unixTime = 1'709'251'198;
    const DateTime endOfFebruary = DateTime::FromCalendarFields({2024, 2, 29, 23, 59, 58});
    EXPECT_EQ((endOfFebruary.ticks - DateTime::unixEpochTicks) / TimeSpan::ticksPerSecond,
              unixTime);

    constexpr TimeSpan twoSeconds = {2 * TimeSpan::ticksPerSecond};
    EXPECT_EQ((endOfFebruary + twoSeconds).GetCalendarFields().month, 3);
    EXPECT_EQ(DateTime{}.GetCalendarFields().year, 1);
}

TEST(DateTime, LocalTimeConvertsBackToUtc) {
    const DateTime date = DateTime::FromCalendarFields({2024, 2, 29, 23, 59, 58});
    EXPECT_EQ(date.ToLocal().ToUtc(), date);
}

}  // namespace
}  // namespace ruvo
