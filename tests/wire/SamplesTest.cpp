#include <gtest/gtest.h>

#include <fstream>
#include <functional>
#include <map>
#include <string>

#include "base/Json.h"
#include "tests/wire/Hex.h"
#include "tests/wire/TypeLists.h"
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

/// Returns the instances of `FormatSample` for all messages and their parts, keyed by name.
std::map<std::string_view, std::function<std::string(const Json&)>> GetSampleFormatters() {
    std::map<std::string_view, std::function<std::string(const Json&)>> formatters;
    const auto addFormatter = [&]<class Type>(std::type_identity<Type>) {
        formatters.emplace(wireName<Type>, FormatSample<Type>);
    };
    ForEachType<AllRecords>(addFormatter);
    ForEachType<AllRequests>(addFormatter);
    formatters.erase("AuctionFilterType");  // an enumeration, which is sent as a number
    return formatters;
}

constexpr const char* samplesPath = "tests/wire/messages.jsonl";

/// Returns the lines of the file with the samples, and the name of the record in each.
std::multimap<std::string, std::string> ReadSamples() {
    std::multimap<std::string, std::string> samples;
    std::ifstream file(samplesPath);
    for (std::string line; std::getline(file, line);) {
        samples.emplace(Json::parse(line).at("record").get<std::string>(), line);
    }
    return samples;
}

TEST(SamplesTest, EveryMessageHasOneSample) {
    const auto samples = ReadSamples();
    for (const auto& [name, format] : GetSampleFormatters()) {
        EXPECT_EQ(samples.count(std::string(name)), 1u)
            << samplesPath << " should have one line for " << name << ", for example\n"
            << format(Json::object());
    }
}

TEST(SamplesTest, MessagesAreSerialisedAsInSamples) {
    const auto formatters = GetSampleFormatters();
    for (const auto& [name, sample] : ReadSamples()) {
        ASSERT_TRUE(formatters.contains(name))
            << name << " is in " << samplesPath << ", but not in wire/records or wire/messages";
        const std::string actualLine = formatters.at(name)(Json::parse(sample).at("value"));
        EXPECT_TRUE(sample == actualLine)
            << name << " is serialised differently than in " << samplesPath
            << ". If this is intended, replace the line with\n"
            << actualLine;
    }
}

}  // namespace
}  // namespace ruvo
