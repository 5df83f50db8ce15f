#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <stdexcept>

#include "core/RecordStores.h"
#include "core/ShortCut.h"
#include "core/Sorting.h"
#include "core/waiting/HashCodeComparer.h"
#include "core/waiting/MoreShortCuts.h"
#include "core/waiting/NestedIterator.h"
#include "core/waiting/Params.h"

namespace ruvo {
namespace {

using testing::ElementsAre;

struct Item {
    char name;
    int size;
};

TEST(SortingRule, IsStableInBothDirections) {
    struct BySize : SortingRule<Item> {
        Values Execute(const Values& values, bool isDescending, const std::any&) const override {
            return SortByKey(values, isDescending, &Item::size);
        }
    };
    const auto names = [](const BySize::Values& values) {
        return ShortCut::ToElementsString(
            ShortCut::ConvertArray(values, [](const auto& v) { return std::string(1, v->name); }),
            "");
    };
    BySize::Values values;
    for (const Item& one : {Item{'a', 2}, Item{'b', 1}, Item{'c', 2}}) {
        values.push_back(std::make_shared<Item>(one));
    }
    EXPECT_EQ(names(BySize().Execute(values, false, {})), "bac");
    EXPECT_EQ(names(BySize().Execute(values, true, {})), "acb");
    EXPECT_EQ(names(values), "abc");
}

TEST(ItemInventory, KeepsFirstRecordForEachKey) {
    ItemInventory<Item> store;
    const auto first = std::make_shared<Item>('x', 1);
    EXPECT_TRUE(store.Add("k", first));
    EXPECT_FALSE(store.Add("k", std::make_shared<Item>('y', 1)));
    EXPECT_EQ(store.Get("k"), first);
    EXPECT_EQ(store.Get("other"), nullptr);
    EXPECT_THAT(store.GetAll(), ElementsAre(first));
    EXPECT_TRUE(store.Remove("k"));
    EXPECT_FALSE(store.Remove("k"));
    EXPECT_EQ(store.Count(), 0);
}

TEST(HistoryCache, KeepsEntriesUntilCleared) {
    HistoryCache<int> history;
    history.addHistory(7);
    history.addHistory(7);
    EXPECT_TRUE(history.hasHistory(7));
    history.clear();
    EXPECT_FALSE(history.hasHistory(7));
}

TEST(HashCodeComparer, ThrowingHashFunctionYieldsZero) {
    const auto getTens = [](int n) -> std::size_t {
        if (n < 0) throw std::runtime_error("no hash");
        return static_cast<std::size_t>(n / 10);
    };
    const HashCodeComparer<int, decltype(getTens)> comparer(getTens, {});
    EXPECT_EQ(comparer(11, 12), 0);
    EXPECT_FALSE(comparer.Equals(11, 12));
    EXPECT_LT(comparer(11, 20), 0);
    EXPECT_EQ(comparer(-1, 3), 0);
    EXPECT_LT(comparer(-1, 11), 0);

    std::vector<int> list;
    ShortCut::InsertInOrdered(list, std::vector{25, 11, 37}, comparer);
    EXPECT_THAT(list, ElementsAre(11, 25, 37));
}

TEST(Params, SharesOneArrayForEachLength) {
    Services services;
    const auto first = Params<int>::Get(1);
    const auto second = Params<int>::Get(2);
    EXPECT_EQ(first.data(), second.data());
    EXPECT_THAT(first, ElementsAre(2));
    for (int length : {0, 8, 9, 16, 40}) {
        EXPECT_EQ(Params<int>::GetArray(length).size(), static_cast<std::size_t>(length));
    }
    EXPECT_EQ(Params<int>::GetArray(1).data(), first.data());
    EXPECT_THROW(Params<int>::GetArray(-1), std::out_of_range);
    EXPECT_EQ(Params<int>::GetNextPowerOf2(9), 16u);
    EXPECT_EQ(Params<int>::GetNextPowerOf2(0), 0u);
}

struct Branch : std::vector<Branch> {
    Branch(const char* name, std::vector<Branch> children = {})
        : std::vector<Branch>(std::move(children)), name(name) {}
    const char* name;
};

TEST(NestedIterator, TraversesInPreOrder) {
    const Branch root("root", {{"a", {{"a1"}, {"a2"}}}, {"b"}});
    const auto tree = CreateNestedIterator(root);
    std::string visitedNames;
    for (const Branch* node : tree) visitedNames += std::string(node->name) + ' ';
    EXPECT_EQ(visitedNames, "a a1 a2 b ");

    auto step = tree.GetEnumerator();
    EXPECT_EQ(step.Current(), &root);
    EXPECT_TRUE(step.MoveNext() && step.MoveNext());
    step.Reset();
    EXPECT_TRUE(step.MoveNext());
    EXPECT_STREQ(step.Current()->name, "a");
    int left = 0;
    while (step.MoveNext()) ++left;
    EXPECT_EQ(left, 3);
    EXPECT_STREQ(step.Current()->name, "b");
    EXPECT_FALSE(CreateNestedIterator(root[1]).GetEnumerator().MoveNext());

    // Children may also be created on the fly.
    const NestedIterator numbers(
        1, [](int n) { return n > 3 ? std::vector<int>{} : std::vector{2 * n, 2 * n + 1}; });
    std::vector<int> visitedNumbers;
    for (int n : numbers) visitedNumbers.push_back(n);
    EXPECT_THAT(visitedNumbers, ElementsAre(2, 4, 5, 3, 6, 7));
}

}  // namespace
}  // namespace ruvo
