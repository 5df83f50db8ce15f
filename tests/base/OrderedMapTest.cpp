#include <gmock/gmock.h>

#include "base/OrderedMap.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::Pair;

TEST(OrderedMap, KeepsInsertionOrder) {
    OrderedMap<std::string, int> map{{"b", 1}, {"a", 2}, {"c", 3}};
    map.Set("b", 4);
    EXPECT_TRUE(map.Remove("a"));
    map["a"] = 5;
    EXPECT_THAT(std::vector(map.begin(), map.end()),
                ElementsAre(Pair("b", 4), Pair("c", 3), Pair("a", 5)));
}

TEST(OrderedMap, RemovalDoesNotAffectOtherKeys) {
    OrderedMap<std::string, int> map{{"a", 1}, {"b", 2}, {"c", 3}};
    map.Remove("a");
    EXPECT_EQ(map.Find("a"), nullptr);
    EXPECT_EQ(*map.Find(std::string_view("b")), 2);
}

TEST(OrderedMap, KeysCanBeAddedOnlyOnce) {
    OrderedMap<std::string, int> map{{"a", 1}};
    EXPECT_FALSE(map.Add("a", 2));
    EXPECT_THAT(std::vector(map.begin(), map.end()), ElementsAre(Pair("a", 1)));
}

}  // namespace
}  // namespace ruvo
