#include <gtest/gtest.h>

#include <fstream>
#include <functional>
#include <map>

#include "base/Json.h"
#include "tests/wire/Hex.h"
#include "wire/Message.h"
#include "wire/messages/AllRequests.h"
#include "wire/records/AllRecords.h"

namespace ruvo {

template <class Slot>
    requires std::is_same_v<Slot, NilSlot> || std::is_same_v<Slot, IgnoredSlot>
struct JsonSerializer<Slot> {
    static void Read(const Json&, Slot&, const JsonPath&) {}
    static Json Write(const Slot&) { return {}; }
};

namespace {

/// Returns a sample record with the given members, both as JSON and encoded.
template <class T>
std::string FormatSample(const Json& members) {
    T value{};
    ReadJson(members, value, JsonPath(wireName<T>));
    const MessageBody encoded = Encode(value);
    EXPECT_EQ(Encode(Decode<T>(encoded)), encoded) << wireName<T>;
    return OrderedJson{
        {"record", wireName<T>}, {"value", WriteJson(value)}, {"plain", ToHex(Decompress(encoded))}}
        .dump();
}

TEST(SamplesTest, EveryMessageMatchesItsSample) {
    std::map<std::string_view, std::function<std::string(const Json&)>> sampleFormatters;
    const auto add = [&]<class... Types>(WireTypes<Types...>) {
        (sampleFormatters.emplace(wireName<Types>, FormatSample<Types>), ...);
    };
    const auto addAll = [&](auto... typeLists) { (add(typeLists), ...); };
    std::apply(addAll, AllRecords());
    std::apply(addAll, AllRequests());
    sampleFormatters.erase("AuctionFilterType");  // an enumeration, which is sent as a number

    const std::string samples = "tests/wire/messages.jsonl";
    std::ifstream file(samples);
    for (std::string line; std::getline(file, line);) {
        const Json sample = Json::parse(line);
        const auto name = sample.at("record").get<std::string>();
        const auto formatter = sampleFormatters.extract(name);
        ASSERT_FALSE(formatter.empty()) << samples << " has " << name
                                        << ", which isn't listed in wire/records or wire/messages";
        const std::string actualLine = formatter.mapped()(sample.at("value"));
        EXPECT_TRUE(line == actualLine) << name << " is serialised differently than in " << samples
                                        << ". If this is intended, replace the line with\n"
                                        << actualLine;
    }
    for (const auto& [name, format] : sampleFormatters) {
        ADD_FAILURE() << samples << " has no line for " << name << ". Add one, for example\n"
                      << format(Json::object());
    }
}

}  // namespace
}  // namespace ruvo
