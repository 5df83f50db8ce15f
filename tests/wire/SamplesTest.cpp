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
namespace {

template <class T>
void Fill(const OrderedJson& json, T& value);

template <class... Records>
void FillUnion(const OrderedJson& json, Union<Records...>& value) {
    const auto fill = [&]<class Record>(std::type_identity<Record>) {
        if (!wireName<Record>.ends_with(json.at("variant").get<std::string>())) return;
        Record record;
        Fill(json.at("value"), record);
        value = std::move(record);
    };
    (fill(std::type_identity<Records>()), ...);
    ASSERT_TRUE(value) << json;
}

/// The samples name the members as they are called in memory, in the order of the field table.
template <class T>
void Fill(const OrderedJson& json, T& value) {
    if constexpr (HasFields<T>) {
        auto member = json.begin();
        ForEachField<T>([&](const auto& field) {
            auto& target = value.*field.member;
            using Target = std::remove_reference_t<decltype(target)>;
            if constexpr (!std::is_same_v<Target, NilSlot> && !std::is_same_v<Target, FreeSlot>) {
                ASSERT_NE(member, json.end()) << field.name;
                Fill(*member++, target);
            }
        });
        EXPECT_EQ(member, json.end());
    } else if constexpr (std::is_enum_v<T>) {
        value = static_cast<T>(json.get<int32_t>());
    } else if constexpr (requires { value.emplace_back(); }) {
        for (const auto& element : json) Fill(element, value.emplace_back());
    } else if constexpr (requires { std::variant_size<typename T::value_type>::value; }) {
        if (!json.is_null()) FillUnion(json, value);
    } else if constexpr (requires { value.has_value(); }) {
        if (!json.is_null()) Fill(json, value.emplace());
    } else {
        value = json.get<T>();
    }
}

template <class T>
void CheckSample(const OrderedJson& sample) {
    const auto plain = sample.at("plain").get<std::string>();
    T value{};
    Fill(sample.at("value"), value);
    const MessageBody written = Encode(value);
    EXPECT_EQ(Hex(PlainBody(written)), plain);
    EXPECT_EQ(Encode(Decode<T>(FromHex(plain))), written);
}

using Checks = std::map<std::string, std::function<void(const OrderedJson&)>, std::less<>>;

template <class... Types>
void AddChecks(WireTypes<Types...>, Checks& checks) {
    (checks.emplace(wireName<Types>, CheckSample<Types>), ...);
}

TEST(SamplesTest, EveryMessageIsWrittenAndRead) {
    Checks checks;
    const auto add = [&](auto... themes) { (AddChecks(themes, checks), ...); };
    std::apply(add, AllRecords());
    std::apply(add, AllRequests());
    const std::map<std::string, std::string> otherNames = {
        {"Info", "MPAllianceInfoUpdateStruct::Info"},
        {"C2SAllianceInfoUpdateRequest.Info", "C2SAllianceInfoUpdateRequest::Info"},
        {"ChatController.ChatMessage", "ChatMessage"},
        {"ItemInstance", "wire::ItemInstance"},
        {"AuctionItem", "wire::AuctionItem"},
        {"PublicProfile", "wire::PublicProfile"}};

    const std::string samples = "tests/wire/messages.jsonl";
    std::ifstream file(samples);
    for (std::string line; std::getline(file, line);) {
        const auto sample = OrderedJson::parse(line);
        auto name = sample.at("record").get<std::string>();
        SCOPED_TRACE(name);
        if (const auto other = otherNames.find(name); other != otherNames.end()) {
            name = other->second;
        }
        const auto check = checks.find(name);
        if (check == checks.end()) {
            ADD_FAILURE() << "is in " << samples
                          << ", but in no list of wire/records or wire/messages";
            continue;
        }
        check->second(sample);
        checks.erase(check);
    }
    checks.erase("AuctionFilterType");  // an enumeration, which travels as a number
    for (const auto& [name, check] : checks)
        ADD_FAILURE() << samples << " lacks a line for " << name;
}

}  // namespace
}  // namespace ruvo
