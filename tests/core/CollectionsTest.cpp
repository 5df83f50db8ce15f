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

struct Animal {
    std::string name;
    int size = 0;
};

TEST(SortingRule, ItemsOfEqualSizeKeepTheirOrder) {
    const std::vector animals = {std::make_shared<Animal>("bear", 200),
                                 std::make_shared<Animal>("fox", 70),
                                 std::make_shared<Animal>("moose", 200)};
    const auto getNamesSortedBySize = [&](bool isDescending) {
        const auto& rule = keySortingRule<Animal, &Animal::size>;
        std::vector<std::string> names;
        for (const auto& animal : rule.Execute(animals, isDescending, {})) {
            names.push_back(animal->name);
        }
        return names;
    };
    constexpr bool ascending = false;
    constexpr bool descending = true;
    EXPECT_THAT(getNamesSortedBySize(ascending), ElementsAre("fox", "bear", "moose"));
    EXPECT_THAT(getNamesSortedBySize(descending), ElementsAre("bear", "moose", "fox"));
}

TEST(ItemInventory, FindsRecordByKey) {
    ItemInventory<int> inventory;
    const auto record = std::make_shared<int>();
    inventory.Add("key", record);
    EXPECT_EQ(inventory.Get("key"), record);
    EXPECT_EQ(inventory.Get("other key"), nullptr);
}

TEST(ItemInventory, KeepsFirstRecordForEachKey) {
    ItemInventory<int> inventory;
    const auto first = std::make_shared<int>();
    const auto second = std::make_shared<int>();
    EXPECT_TRUE(inventory.Add("key", first));
    EXPECT_FALSE(inventory.Add("key", second));
    EXPECT_THAT(inventory.GetAll(), ElementsAre(first));
}

TEST(ItemInventory, RecordCanBeRemovedOnce) {
    ItemInventory<int> inventory;
    inventory.Add("key", std::make_shared<int>());
    EXPECT_TRUE(inventory.Remove("key"));
    EXPECT_EQ(inventory.Count(), 0);
    EXPECT_FALSE(inventory.Remove("key"));
}

TEST(HistoryCache, KeepsValuesUntilCleared) {
    HistoryCache<int> history;
    EXPECT_TRUE(history.addHistory(7));
    EXPECT_FALSE(history.addHistory(7)) << "the history should already contain this value";
    EXPECT_TRUE(history.hasHistory(7));
    history.clear();
    EXPECT_FALSE(history.hasHistory(7));
}

/// Uses the length of the word as its hash code. Empty words have none.
std::size_t HashByLength(const std::string& word) {
    if (word.empty()) throw std::runtime_error("no hash code");
    return word.size();
}
const HashCodeComparer<std::string, decltype(&HashByLength)> compareLengths(&HashByLength, {});

TEST(HashCodeComparer, OrdersByHashCode) {
    EXPECT_LT(compareLengths("owl", "eagle"), 0);
    EXPECT_GT(compareLengths("eagle", "owl"), 0);
    EXPECT_EQ(compareLengths("owl", "emu"), 0);
}

TEST(HashCodeComparer, ElementsWithSameHashCodeMayDiffer) {
    EXPECT_FALSE(compareLengths.Equals("owl", "emu"));
    EXPECT_TRUE(compareLengths.Equals("owl", "owl"));
}

TEST(HashCodeComparer, CanSortLists) {
    std::vector<std::string> birds;
    ShortCut::InsertInOrdered(birds, std::vector<std::string>{"duck", "owl", "eagle"},
                              compareLengths);
    EXPECT_THAT(birds, ElementsAre("owl", "duck", "eagle"));
}

TEST(HashCodeComparer, HashCodeIsZeroIfHashFunctionThrows) {
    EXPECT_EQ(compareLengths.GetHashCode(""), 0);
    EXPECT_LT(compareLengths("", "owl"), 0);
}

TEST(Params, NextCallReusesArgumentArray) {
    Services services;
    const std::span<int> first = Params<int>::Get(10);
    EXPECT_THAT(first, ElementsAre(10));
    const std::span<int> second = Params<int>::Get(20);
    EXPECT_EQ(second.data(), first.data());
    EXPECT_THAT(second, ElementsAre(20));
}

TEST(Params, ArraysHaveRequestedLength) {
    Services services;
    for (const int length : {0, 8, 9, 16, 40}) {
        EXPECT_EQ(std::ssize(Params<int>::GetArray(length)), length);
    }
}

TEST(Params, LongerArrayDoesNotMoveShorterOne) {
    Services services;
    const int* const shortArray = Params<int>::GetArray(1).data();
    Params<int>::GetArray(40);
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
    EXPECT_TRUE(enumerator.MoveNext());
    EXPECT_TRUE(enumerator.MoveNext());
    EXPECT_STREQ(enumerator.Current()->name, "a1");

    enumerator.Reset();

    EXPECT_EQ(enumerator.Current(), &root);
    std::vector<std::string> names;
    while (enumerator.MoveNext()) names.emplace_back(enumerator.Current()->name);
    EXPECT_THAT(names, ElementsAre("a", "a1", "a2", "b"));
}

TEST_F(TreeTraversal, EnumeratorStaysAtLastNode) {
    const auto tree = CreateNestedIterator(root);
    auto enumerator = tree.GetEnumerator();
    while (enumerator.MoveNext()) {
    }
    EXPECT_STREQ(enumerator.Current()->name, "b");
}

TEST_F(TreeTraversal, LeafHasNoDescendants) {
    const Branch& leaf = root[1];
    EXPECT_FALSE(CreateNestedIterator(leaf).GetEnumerator().MoveNext());
}

TEST(NestedIterator, ChildrenCanBeCreatedOnTheFly) {
    const auto getSmallerNumbers = [](int number) {
        const auto numbers = std::views::iota(1, number);
        return std::vector<int>(numbers.begin(), numbers.end());
    };
    const NestedIterator tree(3, getSmallerNumbers);
    std::vector<int> numbers;
    for (const int number : tree) numbers.push_back(number);
    EXPECT_THAT(numbers, ElementsAre(1, 2, 1)) << "the last 1 is a child of 2";
}

}  // namespace
}  // namespace ruvo
