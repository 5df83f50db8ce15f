#include <gmock/gmock.h>

#include "base/OrderedMap.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::Pair;
using testing::Pointee;

using NumberMap = OrderedMap<std::string, int>;

std::vector<NumberMap::value_type> GetEntries(const NumberMap& map) {
    return {map.begin(), map.end()};
}

TEST(OrderedMap, KeepsInsertionOrder) {
    const NumberMap map{{"b", 1}, {"a", 2}, {"c", 3}};
    EXPECT_THAT(GetEntries(map), ElementsAre(Pair("b", 1), Pair("a", 2), Pair("c", 3)));
}

TEST(OrderedMap, ReplacedValueKeepsItsPosition) {
    NumberMap map{{"a", 1}, {"b", 2}};
    map.Set("a", 3);
    EXPECT_THAT(GetEntries(map), ElementsAre(Pair("a", 3), Pair("b", 2)));
}

TEST(OrderedMap, RemovedKeyIsAddedAgainAtEnd) {
    NumberMap map{{"a", 1}, {"b", 2}, {"c", 3}};
    map.Remove("b");
    map["b"] = 4;
    EXPECT_THAT(GetEntries(map), ElementsAre(Pair("a", 1), Pair("c", 3), Pair("b", 4)));
}

TEST(OrderedMap, RemovesOnlyGivenKey) {
    NumberMap map{{"a", 1}, {"b", 2}, {"c", 3}};
    EXPECT_TRUE(map.Remove("a"));
    EXPECT_EQ(map.Find("a"), nullptr);
    EXPECT_THAT(map.Find("b"), Pointee(2));
    EXPECT_THAT(map.Find("c"), Pointee(3));
}

TEST(OrderedMap, AddKeepsExistingValue) {
    NumberMap map{{"a", 1}};
    EXPECT_FALSE(map.Add("a", 2));
    EXPECT_THAT(GetEntries(map), ElementsAre(Pair("a", 1)));
}

}  // namespace
}  // namespace ruvo
