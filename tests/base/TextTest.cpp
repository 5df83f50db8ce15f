#include <gtest/gtest.h>

#include "base/DateTime.h"
#include "base/Numbers.h"
#include "base/OneLine.h"
#include "base/Text.h"

namespace ruvo {
namespace {

TEST(Text, FormatsNumbersAndPlaceholders) {
    EXPECT_EQ(Format("{1}: {0:00} of {0}, {2}", 7, "x"), "x: 07 of 7, {2}");
    EXPECT_EQ(Format("{{{0}}}", 1), "{1}");
    EXPECT_EQ(Format("{0}% {1}%", 0.6f * 100, 0.125f * 100), "60% 12.5%");
    struct Case {
        FormatArgument value;
        const char* pattern;
        const char* expected;
    };
    const Case cases[] = {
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
    for (const Case& testCase : cases)
        EXPECT_EQ(testCase.value.Show(testCase.pattern), testCase.expected) << testCase.pattern;
}

TEST(Text, RepairsInvalidUtf8) {
    EXPECT_EQ(RepairUtf8("a\xC3\xA9\xFF\xE4\xB8z"), "aé\uFFFD\uFFFDz");
    for (const char* bad : {"\xC0\x80", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\xE4\xB8"}) {
        EXPECT_FALSE(IsValidUtf8(bad));
        EXPECT_TRUE(IsValidUtf8(RepairUtf8(bad)));
    }
    EXPECT_EQ(Utf16Length("aé土😀"), 5);
}

TEST(Text, ReplacesLineBreaksAndControlCharacters) {
    EXPECT_EQ(ToOneLine("a\r\nb\u2028c\u0085\u202Ed\x1B"), "a  b c  d ");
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

TEST(Numbers, RoundingSaturatesAtTypeLimits) {
    EXPECT_EQ(RoundHalfEven(2.5f), 2);
    EXPECT_EQ(RoundHalfAway(2.5f), 3);
    EXPECT_EQ(Truncate(-1.9f), -1);
    EXPECT_EQ(Ceil(1e20f), std::numeric_limits<int32_t>::max());
    EXPECT_EQ(Floor<int64_t>(-1e30), std::numeric_limits<int64_t>::min());
    EXPECT_EQ(Floor(std::nanf("")), 0);
}

TEST(DateTime, ConvertsToAndFromCalendarDates) {
    const DateTime date = DateTime::FromCalendarFields({2024, 2, 29, 23, 59, 58});
    EXPECT_EQ((date.ticks - DateTime::unixEpochTicks) / TimeSpan::ticksPerSecond, 1709251198);
    EXPECT_EQ((date + TimeSpan{2 * TimeSpan::ticksPerSecond}).GetCalendarFields().month, 3);
    EXPECT_EQ(DateTime{}.GetCalendarFields().year, 1);
    EXPECT_EQ(date.ToLocal().ToUtc(), date);
}

}  // namespace
}  // namespace ruvo
