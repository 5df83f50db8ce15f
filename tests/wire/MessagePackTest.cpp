#include <gmock/gmock.h>

#include <cmath>

#include "base/Errors.h"
#include "tests/wire/Hex.h"
#include "wire/MessagePack.h"

namespace ruvo {
namespace {

TEST(MessagePackTest, IntegersUseShortestEncoding) {
    const std::pair<int64_t, const char*> cases[] = {
        {0, "00"},
        {127, "7f"},
        {128, "cc80"},
        {255, "ccff"},
        {256, "cd0100"},
        {65535, "cdffff"},
        {65536, "ce00010000"},
        {4294967295, "ceffffffff"},
        {4294967296, "cf0000000100000000"},
        {INT64_MAX, "cf7fffffffffffffff"},
        {-1, "ff"},
        {-32, "e0"},
        {-33, "d0df"},
        {-128, "d080"},
        {-129, "d1ff7f"},
        {-32768, "d18000"},
        {-32769, "d2ffff7fff"},
        {INT32_MIN, "d280000000"},
        {INT64_C(-2147483649), "d3ffffffff7fffffff"},
        {INT64_MIN, "d38000000000000000"},
    };
    for (const auto& [number, hex] : cases) {
        PackWriter out;
        out.Int(number);
        EXPECT_EQ(ToHex(out.Bytes()), hex) << number;
        EXPECT_EQ(PackReader(out.Bytes()).Int64(), number);
    }
}

TEST(MessagePackTest, StringsAndContainersUseShortestHeader) {
    const std::tuple<std::size_t, std::string_view, std::string_view, std::string_view> cases[] = {
        {15, "af", "9f", "8f"},
        {16, "b0", "dc0010", "de0010"},
        {31, "bf", "dc001f", "de001f"},
        {32, "d920", "dc0020", "de0020"},
        {255, "d9ff", "dc00ff", "de00ff"},
        {256, "da0100", "dc0100", "de0100"},
        {65536, "db00010000", "dd00010000", "df00010000"},
    };
    for (const auto& [size, textHeader, arrayHeader, mapHeader] : cases) {
        PackWriter text, array, map;
        text.Text(std::string(size, 'x'));
        array.ArrayHeader(size);
        map.MapHeader(size);
        EXPECT_EQ(ToHex(text.Bytes()).substr(0, textHeader.size()), textHeader);
        EXPECT_EQ(ToHex(array.Bytes()), arrayHeader);
        EXPECT_EQ(ToHex(map.Bytes()), mapHeader);
        EXPECT_EQ(PackReader(text.Bytes()).Text().size(), size);
    }
}

TEST(MessagePackTest, RejectsUnexpectedEncodings) {
    using Read = void (*)(PackReader&);
    const Read int32 = [](PackReader& in) { in.Int32(); };
    const Read int64 = [](PackReader& in) { in.Int64(); };
    const Read single = [](PackReader& in) { in.Single(); };
    const Read boolean = [](PackReader& in) { in.Bool(); };
    const Read text = [](PackReader& in) { in.Text(); };
    const Read array = [](PackReader& in) { in.ArrayHeader(); };
    const Read skip = [](PackReader& in) { in.Skip(); };
    const std::tuple<Read, const char*, const char*> cases[] = {
        {int32, "d30000000000000005", "code is invalid. code:211 format:int 64"},
        {int32, "cf0000000000000005", "code is invalid. code:207 format:uint 64"},
        {int32, "ce80000000", "the number is too large"},
        {int32, "c0", "code is invalid. code:192 format:nil"},
        {int64, "cf8000000000000000", "the number is too large"},
        {int64, "a135", "code is invalid. code:161 format:fixstr"},
        {single, "cb3ff0000000000000", "code is invalid. code:203 format:float 64"},
        {boolean, "01", "code is invalid. code:1 format:positive fixint"},
        {text, "c0", "code is invalid. code:192 format:nil"},
        {text, "c40161", "code is invalid. code:196 format:bin 8"},
        {text, "a361", "the message ends too early"},
        {text, "dbffffffff61", "the message ends too early"},
        {array, "ddffffffff", "the message ends too early"},
        {array, "80", "code is invalid. code:128 format:fixmap"},
        {skip, "92c1c0", "code is invalid. code:193 format:never used"},
        {skip, "c6ffffffff00", "the message ends too early"},
        {skip, "", "the message ends too early"},
    };
    for (const auto& [read, hex, error] : cases) {
        const auto bytes = FromHex(hex);
        PackReader in(bytes);
        EXPECT_THAT([&] { read(in); }, testing::ThrowsMessage<MalformedDataError>(error)) << hex;
    }
}

TEST(MessagePackTest, FloatsAcceptIntegers) {
    const std::pair<const char*, float> cases[] = {{"ca3fc00000", 1.5f},
                                                   {"02", 2},
                                                   {"d0df", -33},
                                                   {"cfffffffffffffffff", std::ldexp(1.f, 64)}};
    for (const auto& [hex, number] : cases) {
        const auto bytes = FromHex(hex);
        EXPECT_EQ(PackReader(bytes).Single(), number) << hex;
    }
}

TEST(MessagePackTest, SkipsValuesOfEveryType) {
    const std::pair<const char*, const char*> cases[] = {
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
    const std::string nextValue = "07";
    std::string allValues;
    for (const auto& [format, hex] : cases) {
        const auto bytes = FromHex(hex + nextValue);
        PackReader in(bytes);
        in.Skip();
        EXPECT_EQ(in.Remaining(), 1u) << format;
        allValues += hex;
    }

    // An array of all values is skipped completely, too.
    PackWriter header;
    header.ArrayHeader(std::size(cases));
    const auto arrayOfAllValues = FromHex(ToHex(header.Bytes()) + allValues);
    PackReader in(arrayOfAllValues);
    in.Skip();
    EXPECT_EQ(in.Remaining(), 0u);
}

}  // namespace
}  // namespace ruvo
