#include <gmock/gmock.h>

#include <cmath>

#include "base/Errors.h"
#include "tests/wire/Hex.h"
#include "wire/MessagePack.h"

namespace ruvo {
namespace {

struct EncodedInteger {
    int64_t number;
    const char *format, *hex;
};

/// The smallest and the largest number of each format.
constexpr EncodedInteger encodedIntegers[] = {
    {0, "positive fixint", "00"},
    {127, "positive fixint", "7f"},
    {128, "uint 8", "cc80"},
    {255, "uint 8", "ccff"},
    {256, "uint 16", "cd0100"},
    {65535, "uint 16", "cdffff"},
    {65536, "uint 32", "ce00010000"},
    {4294967295, "uint 32", "ceffffffff"},
    {4294967296, "uint 64", "cf0000000100000000"},
    {INT64_MAX, "uint 64", "cf7fffffffffffffff"},
    {-1, "negative fixint", "ff"},
    {-32, "negative fixint", "e0"},
    {-33, "int 8", "d0df"},
    {-128, "int 8", "d080"},
    {-129, "int 16", "d1ff7f"},
    {-32768, "int 16", "d18000"},
    {-32769, "int 32", "d2ffff7fff"},
    {INT32_MIN, "int 32", "d280000000"},
    {INT64_C(-2147483649), "int 64", "d3ffffffff7fffffff"},
    {INT64_MIN, "int 64", "d38000000000000000"},
};

TEST(MessagePackTest, IntegersUseShortestFormat) {
    for (const auto& [number, format, hex] : encodedIntegers) {
        PackWriter out;
        out.Int(number);
        EXPECT_EQ(ToHex(out.Bytes()), hex) << number << " should be encoded as " << format;
    }
}

TEST(MessagePackTest, IntegersAreReadFromEachFormat) {
    for (const auto& [number, format, hex] : encodedIntegers) {
        const auto bytes = FromHex(hex);
        EXPECT_EQ(PackReader(bytes).Int64(), number) << format;
    }
}

TEST(MessagePackTest, StringsUseShortestHeader) {
    const std::pair<std::size_t, std::string> headers[] = {
        {31, "bf"},      {32, "d920"},      {255, "d9ff"},
        {256, "da0100"}, {65535, "daffff"}, {65536, "db00010000"},
    };
    for (const auto& [length, header] : headers) {
        PackWriter out;
        out.Text(std::string(length, 'x'));
        EXPECT_THAT(ToHex(out.Bytes()), testing::StartsWith(header)) << length;
    }
}

TEST(MessagePackTest, StringsAreReadAfterEachHeader) {
    for (const std::size_t length : {31, 32, 255, 256, 65535, 65536}) {
        PackWriter out;
        out.Text(std::string(length, 'x'));
        EXPECT_EQ(PackReader(out.Bytes()).Text().size(), length);
    }
}

TEST(MessagePackTest, ArraysUseShortestHeader) {
    const std::pair<std::size_t, const char*> headers[] = {
        {15, "9f"}, {16, "dc0010"}, {65535, "dcffff"}, {65536, "dd00010000"}};
    for (const auto& [count, header] : headers) {
        PackWriter out;
        out.ArrayHeader(count);
        EXPECT_EQ(ToHex(out.Bytes()), header) << count;
    }
}

TEST(MessagePackTest, MapsUseShortestHeader) {
    const std::pair<std::size_t, const char*> headers[] = {
        {15, "8f"}, {16, "de0010"}, {65535, "deffff"}, {65536, "df00010000"}};
    for (const auto& [count, header] : headers) {
        PackWriter out;
        out.MapHeader(count);
        EXPECT_EQ(ToHex(out.Bytes()), header) << count;
    }
}

/// Returns the error of reading a value from the given bytes.
template <class Value>
std::string GetReadError(Value (PackReader::*read)(), std::string_view hex) {
    const auto bytes = FromHex(hex);
    PackReader in(bytes);
    try {
        (in.*read)();
        return "none";
    } catch (const MalformedDataError& error) {
        return error.what();
    }
}

TEST(MessagePackTest, ValuesOfOtherTypesAreRejected) {
    const auto unexpected = [](const std::string& format) {
        return "code is invalid. code:" + format;
    };
    EXPECT_EQ(GetReadError(&PackReader::Int32, "c0"), unexpected("192 format:nil"));
    EXPECT_EQ(GetReadError(&PackReader::Int64, "a135"), unexpected("161 format:fixstr"));
    EXPECT_EQ(GetReadError(&PackReader::Single, "cb3ff0000000000000"),
              unexpected("203 format:float 64"));
    EXPECT_EQ(GetReadError(&PackReader::Bool, "01"), unexpected("1 format:positive fixint"));
    EXPECT_EQ(GetReadError(&PackReader::Text, "c0"), unexpected("192 format:nil"));
    EXPECT_EQ(GetReadError(&PackReader::Text, "c40161"), unexpected("196 format:bin 8"));
    EXPECT_EQ(GetReadError(&PackReader::ArrayHeader, "80"), unexpected("128 format:fixmap"));
    EXPECT_EQ(GetReadError(&PackReader::Skip, "92c1c0"), unexpected("193 format:never used"));
}

TEST(MessagePackTest, Int32IsNotReadFrom64BitFormats) {
    // Both contain the number 5.
    EXPECT_EQ(GetReadError(&PackReader::Int32, "d30000000000000005"),
              "code is invalid. code:211 format:int 64");
    EXPECT_EQ(GetReadError(&PackReader::Int32, "cf0000000000000005"),
              "code is invalid. code:207 format:uint 64");
}

TEST(MessagePackTest, TooLargeIntegersAreRejected) {
    constexpr auto error = "the number is too large";
    EXPECT_EQ(GetReadError(&PackReader::Int32, "ce80000000"), error);
    EXPECT_EQ(GetReadError(&PackReader::Int64, "cf8000000000000000"), error);
}

TEST(MessagePackTest, TruncatedValuesAreRejected) {
    constexpr auto error = "the message ends too early";
    EXPECT_EQ(GetReadError(&PackReader::Text, "a361"), error);
    EXPECT_EQ(GetReadError(&PackReader::Text, "dbffffffff61"), error);
    EXPECT_EQ(GetReadError(&PackReader::ArrayHeader, "ddffffffff"), error);
    EXPECT_EQ(GetReadError(&PackReader::Skip, "c6ffffffff00"), error);
    EXPECT_EQ(GetReadError(&PackReader::Skip, ""), error);
}

TEST(MessagePackTest, FloatsMayBeEncodedAsIntegers) {
    const std::tuple<const char*, const char*, float> cases[] = {
        {"float 32", "ca3fc00000", 1.5f},
        {"positive fixint", "02", 2},
        {"int 8", "d0df", -33},
        {"uint 64", "cfffffffffffffffff", std::ldexp(1.f, 64)},
    };
    for (const auto& [format, hex, number] : cases) {
        const auto bytes = FromHex(hex);
        EXPECT_EQ(PackReader(bytes).Single(), number) << format;
    }
}

constexpr std::pair<const char*, const char*> valueOfEachFormat[] = {
    {"positive fixint", "05"},
    {"negative fixint", "e0"},
    {"nil", "c0"},
    {"true", "c3"},
    {"bin 8", "c403010203"},
    {"bin 16", "c5000101"},
    {"bin 32", "c60000000101"},
    {"ext 8", "c7020501ff"},
    {"ext 16", "c800010501"},
    {"ext 32", "c9000000010501"},
    {"float 32", "ca00000000"},
    {"float 64", "cb0000000000000000"},
    {"uint 8", "cc01"},
    {"uint 16", "cd0001"},
    {"uint 32", "ce00000001"},
    {"uint 64", "cf0000000000000001"},
    {"int 8", "d001"},
    {"int 16", "d10001"},
    {"int 32", "d200000001"},
    {"int 64", "d30000000000000001"},
    {"fixext 1", "d40501"},
    {"fixext 2", "d5050102"},
    {"fixext 4", "d60501020304"},
    {"fixext 8", "d7050102030405060708"},
    {"fixext 16", "d80501020304050607080102030405060708"},
    {"fixstr", "a161"},
    {"str 8", "d90161"},
    {"str 16", "da000161"},
    {"str 32", "db0000000161"},
    {"fixarray", "92c0c0"},
    {"array 16", "dc000101"},
    {"array 32", "dd0000000101"},
    {"map that contains an array", "8201a1610293c0c001"},
    {"array that contains a map", "9181c000"},
    {"map 16", "de00010102"},
    {"map 32", "df000000010102"},
};

TEST(MessagePackTest, ValueOfAnyFormatIsSkipped) {
    for (const auto& [format, hex] : valueOfEachFormat) {
        const std::string nextValue = "07";
        const auto bytes = FromHex(hex + nextValue);
        PackReader in(bytes);
        in.Skip();
        EXPECT_EQ(in.Remaining(), 1u) << format;
    }
}

TEST(MessagePackTest, ArrayIsSkippedWithAllElements) {
    PackWriter header;
    header.ArrayHeader(std::size(valueOfEachFormat));
    std::string array = ToHex(header.Bytes());
    for (const auto& [format, hex] : valueOfEachFormat) array += hex;
    const auto bytes = FromHex(array);
    PackReader in(bytes);
    in.Skip();
    EXPECT_EQ(in.Remaining(), 0u);
}

}  // namespace
}  // namespace ruvo
