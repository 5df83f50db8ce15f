#include <gtest/gtest.h>

#include "base/OrderedMap.h"

namespace ruvo {
namespace {

TEST(OrderedMap, KeepsInsertionOrder) {
    OrderedMap<std::string, int> map{{"b", 1}, {"a", 2}, {"c", 3}};
    map.Set("b", 4);
    EXPECT_FALSE(map.Add("a", 9));
    EXPECT_TRUE(map.Remove("a"));
    map["a"] = 5;
    std::string entries;
    for (const auto& [key, value] : map) entries += key + std::to_string(value);
    EXPECT_EQ(entries, "b4c3a5");
    EXPECT_EQ(*map.Find(std::string_view("c")), 3);
    EXPECT_EQ(map.Find("x"), nullptr);
}

}  // namespace
}  // namespace ruvo
