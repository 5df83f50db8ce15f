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
    const std::vector<std::shared_ptr<Item>> items = {std::make_shared<Item>('a', 2),
                                                      std::make_shared<Item>('b', 1),
                                                      std::make_shared<Item>('c', 2)};
    const auto getNamesSortedBySize = [&](bool isDescending) {
        const auto& rule = keySortingRule<Item, &Item::size>;
        std::string names;
        for (const auto& item : rule.Execute(items, isDescending, {})) names += item->name;
        return names;
    };
    constexpr bool ascending = false;
    constexpr bool descending = true;
    EXPECT_EQ(getNamesSortedBySize(ascending), "bac");
    EXPECT_EQ(getNamesSortedBySize(descending), "acb");
}

TEST(ItemInventory, KeepsFirstRecordForEachKey) {
    ItemInventory<Item> inventory;
    const auto first = std::make_shared<Item>('x', 1);
    EXPECT_TRUE(inventory.Add("key", first));
    EXPECT_FALSE(inventory.Add("key", std::make_shared<Item>('y', 1)));
    EXPECT_EQ(inventory.Get("key"), first);
    EXPECT_THAT(inventory.GetAll(), ElementsAre(first));
}

TEST(ItemInventory, ReportsMissingKeys) {
    ItemInventory<Item> inventory;
    inventory.Add("key", std::make_shared<Item>('x', 1));
    EXPECT_EQ(inventory.Get("other"), nullptr);

    EXPECT_TRUE(inventory.Remove("key"));
    EXPECT_FALSE(inventory.Remove("key"));
    EXPECT_EQ(inventory.Count(), 0);
}

TEST(HistoryCache, KeepsEntriesUntilCleared) {
    HistoryCache<int> history;
    history.addHistory(7);
    history.addHistory(7);
    EXPECT_TRUE(history.hasHistory(7));
    history.clear();
    EXPECT_FALSE(history.hasHistory(7));
}

/// Uses the tens as the hash code, so 11 and 12 have the same one. Negative numbers have none.
std::size_t HashByTens(int number) {
    if (number < 0) throw std::runtime_error("no hash");
    return static_cast<std::size_t>(number / 10);
}
const HashCodeComparer<int, decltype(&HashByTens)> compareTens(&HashByTens, {});

TEST(HashCodeComparer, OrdersByHashCode) {
    EXPECT_LT(compareTens(11, 20), 0);
    EXPECT_EQ(compareTens(11, 12), 0);
    EXPECT_FALSE(compareTens.Equals(11, 12)) << "different numbers may have the same hash code";

    std::vector<int> list;
    ShortCut::InsertInOrdered(list, std::vector{25, 11, 37}, compareTens);
    EXPECT_THAT(list, ElementsAre(11, 25, 37));
}

TEST(HashCodeComparer, ThrowingHashFunctionYieldsZero) {
    EXPECT_EQ(compareTens(-1, 3), 0) << "the hash code of 3 is 0";
    EXPECT_LT(compareTens(-1, 11), 0) << "the hash code of 11 is 1";
}

TEST(Params, SharesOneArrayForEachLength) {
    Services services;
    const std::span<int> first = Params<int>::Get(1);
    const std::span<int> second = Params<int>::Get(2);
    EXPECT_EQ(first.data(), second.data());
    EXPECT_THAT(first, ElementsAre(2)) << "the second argument replaces the first one";
}

TEST(Params, LongerArraysDoNotMoveShorterOnes) {
    Services services;
    const int* const shortArray = Params<int>::GetArray(1).data();
    for (const int length : {0, 8, 9, 16, 40}) {
        EXPECT_EQ(std::ssize(Params<int>::GetArray(length)), length);
    }
    EXPECT_EQ(Params<int>::GetArray(1).data(), shortArray);
}

TEST(Params, RejectsNegativeLength) {
    Services services;
    EXPECT_THROW(Params<int>::GetArray(-1), std::out_of_range);
}

TEST(Params, RoundsUpToPowerOfTwo) {
    EXPECT_EQ(Params<int>::GetNextPowerOf2(9), 16u);
    EXPECT_EQ(Params<int>::GetNextPowerOf2(0), 0u);
}

struct Branch : std::vector<Branch> {
    Branch(const char* name, std::vector<Branch> children = {})
        : std::vector<Branch>(std::move(children)), name(name) {}
    const char* name;
};

struct TreeTraversal : testing::Test {
    const Branch root{"root", {{"a", {{"a1"}, {"a2"}}}, {"b"}}};
};

TEST_F(TreeTraversal, VisitsDescendantsInPreOrder) {
    std::vector<std::string> names;
    for (const Branch* node : CreateNestedIterator(root)) names.emplace_back(node->name);
    EXPECT_THAT(names, ElementsAre("a", "a1", "a2", "b"));
}

TEST_F(TreeTraversal, EnumeratorCanBeResetToRoot) {
    const auto tree = CreateNestedIterator(root);
    auto enumerator = tree.GetEnumerator();
    EXPECT_EQ(enumerator.Current(), &root);
    EXPECT_TRUE(enumerator.MoveNext());
    EXPECT_TRUE(enumerator.MoveNext());

    enumerator.Reset();

    std::vector<std::string> names;
    while (enumerator.MoveNext()) names.emplace_back(enumerator.Current()->name);
    EXPECT_THAT(names, ElementsAre("a", "a1", "a2", "b"));
    EXPECT_STREQ(enumerator.Current()->name, "b") << "it stays at the last node";
}

TEST_F(TreeTraversal, LeafHasNoDescendants) {
    const Branch& leaf = root[1];
    EXPECT_FALSE(CreateNestedIterator(leaf).GetEnumerator().MoveNext());
}

TEST(NestedIterator, ChildrenCanBeCreatedOnTheFly) {
    // The children of n are 2n and 2n + 1.
    const NestedIterator tree(
        1, [](int n) { return n > 3 ? std::vector<int>{} : std::vector{2 * n, 2 * n + 1}; });
    std::vector<int> numbers;
    for (const int number : tree) numbers.push_back(number);
    EXPECT_THAT(numbers, ElementsAre(2, 4, 5, 3, 6, 7));
}

}  // namespace
}  // namespace ruvo
