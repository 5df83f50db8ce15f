#include <gtest/gtest.h>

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
        EXPECT_EQ(ToHex(out.Bytes()), hex);
        EXPECT_EQ(PackReader(out.Bytes()).Int64(), number);
    }
}

TEST(MessagePackTest, StringsAndContainersUseShortestHeader) {
    const std::pair<std::size_t, std::array<const char*, 3>> cases[] = {
        {15, {"af", "9f", "8f"}},
        {16, {"b0", "dc0010", "de0010"}},
        {31, {"bf", "dc001f", "de001f"}},
        {32, {"d920", "dc0020", "de0020"}},
        {255, {"d9ff", "dc00ff", "de00ff"}},
        {256, {"da0100", "dc0100", "de0100"}},
        {65536, {"db00010000", "dd00010000", "df00010000"}},
    };
    for (const auto& [size, headers] : cases) {
        PackWriter text, array, map;
        text.Text(std::string(size, 'x'));
        array.ArrayHeader(size);
        map.MapHeader(size);
        EXPECT_TRUE(ToHex(text.Bytes()).starts_with(headers[0]));
        EXPECT_EQ(ToHex(array.Bytes()), headers[1]);
        EXPECT_EQ(ToHex(map.Bytes()), headers[2]);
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
    for (const auto& [read, hex, text] : cases) {
        const auto bytes = FromHex(hex);
        PackReader in(bytes);
        try {
            read(in);
            ADD_FAILURE() << hex << " was accepted";
        } catch (const MalformedDataError& error) {
            EXPECT_STREQ(error.what(), text) << hex;
        }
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
    const char* values[] = {"05",
                            "e0",
                            "c0",
                            "c3",
                            "c403010203",
                            "c5000101",
                            "c60000000101",
                            "c7020501ff",
                            "c800010501",
                            "c9000000010501",
                            "ca00000000",
                            "cb0000000000000000",
                            "cc01",
                            "cd0001",
                            "ce00000001",
                            "cf0000000000000001",
                            "d001",
                            "d10001",
                            "d200000001",
                            "d30000000000000001",
                            "d40501",
                            "d5050102",
                            "d60501020304",
                            "d7050102030405060708",
                            "d80501020304050607080102030405060708",
                            "a161",
                            "d90161",
                            "da000161",
                            "db0000000161",
                            "92c0c0",
                            "dc000101",
                            "dd0000000101",
                            "8201a1610293c0c001",
                            "9181c000",
                            "de00010102",
                            "df000000010102"};
    std::string allValues;
    for (const char* hex : values) {
        allValues += hex;
        const auto bytes = FromHex(std::string(hex) + "07");
        PackReader in(bytes);
        in.Skip();
        EXPECT_EQ(in.Remaining(), 1u) << hex;
    }
    PackWriter header;
    header.ArrayHeader(std::size(values));
    const auto bytes = FromHex(ToHex(header.Bytes()) + allValues);
    PackReader in(bytes);
    in.Skip();
    EXPECT_EQ(in.Remaining(), 0u);
}

}  // namespace
}  // namespace ruvo
