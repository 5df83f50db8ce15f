#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>
#include <map>
#include <memory>
#include <numeric>
#include <set>

#include "base/OrderedMap.h"
#include "base/Services.h"
#include "core/ShortCut.h"
#include "core/waiting/ListProxy.h"
#include "core/waiting/MoreShortCuts.h"

namespace ruvo {
namespace {

using enum BinarySearchMethod;
using testing::AllOf;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::Ge;
using testing::Gt;
using testing::HasSubstr;
using testing::Le;
using testing::Lt;
using testing::Pair;
using testing::SizeIs;
using testing::ThrowsMessage;

/// A fixture for searching a sorted list in which an element occurs several times.
struct BinarySearch : testing::Test {
    /// Returns the index that is found for each key.
    std::vector<int> Find(const std::vector<int>& keys, BinarySearchMethod method) const {
        return ShortCut::ConvertArray(
            keys, [&](int key) { return ShortCut::BinarySearchIndex(list, key, method); });
    }

    const std::vector<int> list = {10, 20, 20, 20, 20, 30};
    const std::vector<int> existingKeys = {10, 20};
    const std::vector<int> missingKeys = {5, 25, 35};
};

TEST_F(BinarySearch, FindsFirstOfEqualElements) {
    EXPECT_THAT(Find(existingKeys, FirstExact), ElementsAre(0, 1));
    EXPECT_THAT(Find(existingKeys, FirstExact | FloorClosest), ElementsAre(0, 1));
    EXPECT_THAT(Find(existingKeys, FirstExact | CeilClosest), ElementsAre(0, 1));
}

TEST_F(BinarySearch, FindsLastOfEqualElements) {
    EXPECT_THAT(Find(existingKeys, LastExact), ElementsAre(0, 4));
    EXPECT_THAT(Find(existingKeys, LastExact | FloorClosest), ElementsAre(0, 4));
    EXPECT_THAT(Find(existingKeys, LastExact | CeilClosest), ElementsAre(0, 4));
}

TEST_F(BinarySearch, FindsAnyOfEqualElements) {
    const auto isIndexOf20 = AllOf(Ge(1), Le(4));
    EXPECT_THAT(Find(existingKeys, Exact), ElementsAre(0, isIndexOf20));
    EXPECT_THAT(Find(existingKeys, FloorClosest), ElementsAre(0, isIndexOf20));
    EXPECT_THAT(Find(existingKeys, CeilClosest), ElementsAre(0, isIndexOf20));
}

TEST_F(BinarySearch, ExactMethodsDoNotFindMissingKeys) {
    EXPECT_THAT(Find(missingKeys, Exact), Each(-1));
    EXPECT_THAT(Find(missingKeys, FirstExact), Each(-1));
    EXPECT_THAT(Find(missingKeys, LastExact), Each(-1));
}

TEST_F(BinarySearch, FloorClosestFindsNextSmallerElement) {
    EXPECT_THAT(Find(missingKeys, FloorClosest), ElementsAre(-1, 4, 5));
    EXPECT_THAT(Find(missingKeys, FirstExact | FloorClosest), ElementsAre(-1, 4, 5));
    EXPECT_THAT(Find(missingKeys, LastExact | FloorClosest), ElementsAre(-1, 4, 5));
}

TEST_F(BinarySearch, CeilClosestFindsNextLargerElement) {
    EXPECT_THAT(Find(missingKeys, CeilClosest), ElementsAre(0, 5, 6));
    EXPECT_THAT(Find(missingKeys, FirstExact | CeilClosest), ElementsAre(0, 5, 6));
    EXPECT_THAT(Find(missingKeys, LastExact | CeilClosest), ElementsAre(0, 5, 6));
}

TEST_F(BinarySearch, IgnoresElementsBeforeLowerBound) {
    constexpr int lowerBound = 2;
    EXPECT_EQ(ShortCut::BinarySearchIndex(list, 5, CeilClosest, lowerBound), lowerBound);
    EXPECT_EQ(ShortCut::BinarySearchIndex(list, 5, FloorClosest, lowerBound), lowerBound - 1)
        << "all elements within the bounds are greater";
}

TEST_F(BinarySearch, IgnoresElementsAfterUpperBound) {
    constexpr int upperBound = 4;
    EXPECT_EQ(ShortCut::BinarySearchIndex(list, 30, FloorClosest, 0, upperBound), upperBound);
    constexpr int secondLast = -2;
    EXPECT_EQ(ShortCut::BinarySearchIndex(list, 30, FloorClosest, 0, secondLast), upperBound)
        << "negative bounds are counted from the end";
}

TEST_F(BinarySearch, RejectsInvalidBounds) {
    constexpr int afterLast = 6, beforeFirst = -7;
    EXPECT_THAT([&] { ShortCut::BinarySearchIndex(list, 5, Exact, afterLast); },
                ThrowsMessage<std::out_of_range>(
                    AllOf(HasSubstr("lowerBoundIndex = 6"), HasSubstr("input length (6)."))));
    EXPECT_THAT([&] { ShortCut::BinarySearchIndex(list, 5, Exact, 0, beforeFirst); },
                ThrowsMessage<std::out_of_range>(HasSubstr("upperBoundIndex = -1")));
}

TEST_F(BinarySearch, IgnoresBoundsOfEmptyList) {
    EXPECT_EQ(ShortCut::BinarySearchIndex(std::vector<int>{}, 5, FloorClosest, 5), -1);
}

/// A fixture for lists of people, sorted only by age.
struct SortedInsertion : testing::Test {
    using Person = std::pair<int, std::string>;

    static int CompareAges(const Person& a, const Person& b) { return a.first - b.first; }
};

TEST_F(SortedInsertion, NewItemPrecedesEqualOnes) {
    std::vector<Person> people = {{30, "Ada"}, {50, "Bob"}, {50, "Cid"}, {70, "Dan"}};
    ShortCut::InsertInOrdered(people, {50, "new"}, CompareAges);
    EXPECT_THAT(people, ElementsAre(Pair(30, "Ada"), Pair(50, "new"), Pair(50, "Bob"),
                                    Pair(50, "Cid"), Pair(70, "Dan")));
}

TEST_F(SortedInsertion, SeveralItemsAreInsertedAsIfOneByOne) {
    std::vector<Person> people = {{20, "Ada"}, {70, "Bob"}};
    const std::vector<Person> newPeople = {{50, "Eve"}, {10, "Fay"}, {50, "Gus"},
                                           {90, "Hal"}, {50, "Ian"}, {50, "Jan"}};
    ShortCut::InsertInOrdered(people, newPeople, CompareAges);
    EXPECT_THAT(people,
                ElementsAre(Pair(10, "Fay"), Pair(20, "Ada"), Pair(50, "Jan"), Pair(50, "Ian"),
                            Pair(50, "Gus"), Pair(50, "Eve"), Pair(70, "Bob"), Pair(90, "Hal")))
        << "each new person should precede those of the same age";
}

TEST(ShortCut, SliceExcludesEnd) {
    const std::vector<char> list = {'a', 'b', 'c', 'd'};
    EXPECT_THAT(ShortCut::Slice(list, 1, 3), ElementsAre('b', 'c'));
    EXPECT_THAT(ShortCut::Slice(list, 2, 2), ElementsAre());
    EXPECT_THAT(ShortCut::Slice(list, 1), ElementsAre('b', 'c', 'd'));
}

TEST(ShortCut, SliceCountsNegativeIndexFromEnd) {
    const std::vector<char> list = {'a', 'b', 'c', 'd'};
    EXPECT_THAT(ShortCut::Slice(list, 1, -1), ElementsAre('b', 'c'));
}

TEST(ShortCut, SliceRejectsInvalidRanges) {
    const std::vector<char> list = {'a', 'b', 'c', 'd'};
    EXPECT_THAT([&] { ShortCut::Slice(list, 3, 2); },
                ThrowsMessage<std::out_of_range>(HasSubstr("endIndex = 2")));
    EXPECT_THAT([&] { ShortCut::Slice(list, 4); },
                ThrowsMessage<std::out_of_range>(HasSubstr("Start index is out of range.")));
    EXPECT_THAT([&] { ShortCut::Slice(list, 0, 5); },
                ThrowsMessage<std::out_of_range>(HasSubstr("End index is out of range.")));
    EXPECT_THROW(ShortCut::Slice(std::vector<int>{}, 0), std::out_of_range);
}

TEST(ShortCut, GetOrDefaultAddsMissingValue) {
    std::map<std::string, int> map;
    EXPECT_EQ(ShortCut::GetOrDefault(map, "key", 5), 5);
    EXPECT_EQ(ShortCut::GetOrDefault(map, "key", 7), 5) << "the key already has a value";
}

TEST(ShortCut, GetOrDefaultDoesNotChangeConstantMap) {
    const std::map<std::string, int> map;
    EXPECT_EQ(ShortCut::GetOrDefault(map, "key", 5), 5);
    EXPECT_TRUE(map.empty());
}

TEST(ShortCut, GetOrConstructAddsMissingObject) {
    OrderedMap<int, std::shared_ptr<int>> map;
    const std::shared_ptr<int> object = ShortCut::GetOrConstruct(map, 1);
    EXPECT_NE(object, nullptr);
    EXPECT_EQ(ShortCut::GetOrConstruct(map, 1), object);
}

TEST(ShortCut, GetOrConstructDoesNotChangeConstantMap) {
    const OrderedMap<int, std::shared_ptr<int>> map;
    EXPECT_NE(ShortCut::GetOrConstruct(map, 1), nullptr);
    EXPECT_EQ(map.Count(), 0u);
}

struct SequenceOfUnknownLength : testing::Test {
    std::ranges::range auto GetOddNumbers() const {
        return std::views::iota(1, 6) | std::views::filter([](int number) { return number % 2; });
    }
};

TEST_F(SequenceOfUnknownLength, HasNoCount) {
    EXPECT_EQ(ShortCut::GetCount(GetOddNumbers()), -1);
}

TEST_F(SequenceOfUnknownLength, CanBeConverted) {
    EXPECT_THAT(ShortCut::ConvertArray(GetOddNumbers(), [](int number) { return number * 0.5; }),
                ElementsAre(0.5, 1.5, 2.5));
}

TEST(ShortCut, JoinsElements) {
    EXPECT_EQ(ShortCut::ToElementsString(std::vector{3, -1, 4}), "3, -1, 4");
    EXPECT_EQ(ShortCut::ToElementsString(std::vector{3, -1, 4}, ""), "3-14");
    EXPECT_EQ(ShortCut::ToElementsString(std::vector<int>{}), "");
}

TEST(ShortCut, PicksEachItemOnceInRandomOrder) {
    Services services;
    std::vector<int> numbers(30);
    std::iota(numbers.begin(), numbers.end(), 1);
    const auto pickAll = [](std::vector<int> list) {
        std::vector<int> picked;
        while (!list.empty()) picked.push_back(ShortCut::PickAndRemoveRandomItem(list));
        return picked;
    };
    const std::vector<int> firstOrder = pickAll(numbers);
    EXPECT_THAT(firstOrder, testing::UnorderedElementsAreArray(numbers));
    EXPECT_NE(pickAll(numbers), firstOrder);
}

TEST(ShortCut, PicksDefaultValueFromEmptyList) {
    std::vector<int> list;
    EXPECT_EQ(ShortCut::PickAndRemoveRandomItem(list), 0);
}

/// A fixture for the coordinates of 100 random points.
struct RandomPoints : testing::Test {
    static constexpr int pointCount = 100;

    /// Matches coordinates in the given range. Hardly any of them may occur twice, and some must be
    /// in the lowest and in the highest quarter of the range.
    static auto AreSpreadBetween(float min, float max) {
        const float quarter = (max - min) / 4;
        return AllOf(Each(AllOf(Ge(min), Le(max))), SizeIs(Gt(90u)), Contains(Lt(min + quarter)),
                     Contains(Gt(max - quarter)));
    }

    Services services;
    std::set<float> x, y, z;
};

TEST_F(RandomPoints, AreSpreadOverRect) {
    const Rect rect = {.min = {-1, 10}, .max = {1, 15}};
    for (int i = 0; i < pointCount; ++i) {
        const Vector2 point = ShortCut::RandomPoint(rect);
        x.insert(point.x);
        y.insert(point.y);
    }
    EXPECT_THAT(x, AreSpreadBetween(-1, 1));
    EXPECT_THAT(y, AreSpreadBetween(10, 15));
}

TEST_F(RandomPoints, AreSpreadOverBox) {
    const Bounds box = {.center = {1, 20, 40}, .extents = {1, 2, 3}};
    for (int i = 0; i < pointCount; ++i) {
        const Vector3 point = ShortCut::RandomPoint(box);
        x.insert(point.x);
        y.insert(point.y);
        z.insert(point.z);
    }
    EXPECT_THAT(x, AreSpreadBetween(1 - 1, 1 + 1));
    EXPECT_THAT(y, AreSpreadBetween(20 - 2, 20 + 2));
    EXPECT_THAT(z, AreSpreadBetween(40 - 3, 40 + 3));
}

TEST_F(RandomPoints, EqualCentreOfEmptyBox) {
    const Bounds emptyBox = {.center = {1, 2, 3}, .extents = {}};
    EXPECT_EQ(ShortCut::RandomPoint(emptyBox), Vector3(1, 2, 3));
}

struct ReadOnlyNumbers : testing::Test {
    static bool IsEight(int number) { return number == 8; }

    std::vector<int> numbers = {7, 8, 7, 8, 7};
    const ReadOnlyArray<int> view = ShortCut::AsReadOnly(numbers);
};

TEST_F(ReadOnlyNumbers, ReflectChanges) {
    numbers[4] = 9;
    EXPECT_EQ(view[4], 9);
}

TEST_F(ReadOnlyNumbers, CanBeSearchedForwards) {
    EXPECT_EQ(view.IndexOf(7, /*startIndex=*/1), 2);
    EXPECT_EQ(view.IndexOf(7, /*startIndex=*/1, /*count=*/1), -1);
    EXPECT_EQ(view.IndexOf(7, /*startIndex=*/5), -1);
}

TEST_F(ReadOnlyNumbers, CanBeSearchedBackwards) {
    EXPECT_EQ(view.LastIndexOf(7), 4);
    EXPECT_EQ(view.LastIndexOf(7, /*startIndex=*/3), 2);
    EXPECT_EQ(view.LastIndexOf(7, /*startIndex=*/3, /*count=*/1), -1);
}

TEST_F(ReadOnlyNumbers, CanBeSearchedForLastMatchInRange) {
    EXPECT_EQ(view.FindLastIndex(/*startIndex=*/2, IsEight), 3);
    EXPECT_EQ(view.FindLastIndex(/*startIndex=*/0, /*count=*/3, IsEight), 1);
}

TEST_F(ReadOnlyNumbers, HaveNoMatchInNegativeRange) {
    EXPECT_EQ(view.FindIndex(/*startIndex=*/1, /*count=*/-3, IsEight), -1);
}

TEST_F(ReadOnlyNumbers, CanBeFilteredByCondition) {
    EXPECT_THAT(view.FindAll(IsEight), ElementsAre(8, 8));
    EXPECT_EQ(view.Find(IsEight), 8);
}

TEST_F(ReadOnlyNumbers, FindReturnsZeroWithoutMatch) {
    EXPECT_EQ(view.Find([](int number) { return number > 8; }), 0);
}

TEST_F(ReadOnlyNumbers, RejectInvalidIndices) {
    EXPECT_THROW(view[5], std::out_of_range);
    EXPECT_THROW(view[-1], std::out_of_range);
}

TEST_F(ReadOnlyNumbers, RejectInvalidRanges) {
    constexpr int maxInt = std::numeric_limits<int>::max();
    EXPECT_THROW(view.IndexOf(7, /*startIndex=*/6), std::out_of_range);
    EXPECT_THROW(view.IndexOf(7, /*startIndex=*/1, /*count=*/-3), std::out_of_range);
    EXPECT_THROW(view.LastIndexOf(7, /*startIndex=*/maxInt), std::out_of_range);
    EXPECT_THROW(view.LastIndexOf(7, /*startIndex=*/1, /*count=*/3), std::out_of_range);
    EXPECT_THROW(view.FindIndex(/*startIndex=*/3, /*count=*/3, IsEight), std::out_of_range);
}

TEST_F(ReadOnlyNumbers, CanBeCopiedPartly) {
    std::array<long, 4> copy{};
    view.CopyTo(/*sourceIndex=*/1, copy, /*destinationIndex=*/2, /*length=*/2);
    EXPECT_THAT(copy, ElementsAre(0, 0, 8, 7));
}

TEST_F(ReadOnlyNumbers, RejectCopyingInvalidRange) {
    std::array<long, 4> copy{};
    constexpr int length = 2;
    EXPECT_THROW(view.CopyTo(1, copy, 3, length), std::invalid_argument)
        << "the destination is too short";
    EXPECT_THROW(view.CopyTo(-1, copy, 0, length), std::out_of_range);
}

/// A fixture for elements that can't be compared with `==`.
struct ReadOnlyRows : testing::Test {
    struct Row {
        int id;
    };
    const std::vector<Row> rows = {{1}, {2}, {2}};
    const ReadOnlyArray<Row> view = rows;
};

TEST_F(ReadOnlyRows, AreComparedByAddress) {
    EXPECT_EQ(view.IndexOf(rows[2]), 2);
    EXPECT_FALSE(view.Contains(Row{2}));
}

TEST_F(ReadOnlyRows, AreFoundWithoutCopying) {
    EXPECT_EQ(view.Find([](const Row& row) { return row.id == 2; }), &rows[1]);
    EXPECT_EQ(view.Find([](const Row& row) { return row.id == 3; }), nullptr);
}

struct ListProxies : testing::Test {
    std::vector<char> source = {'a', 'b', 'c'};
    std::vector<int32_t> positions = {2, 0};
    ListProxy<std::vector<char>> view{source, positions};
};

TEST_F(ListProxies, MapIndicesToSourceElements) {
    EXPECT_THAT(view, ElementsAre('c', 'a'));
    EXPECT_EQ(view.IndexOf('a'), 1);
    EXPECT_FALSE(view.Contains('b'));
}

TEST_F(ListProxies, AddOnlyNewElementsToSource) {
    view.Add('d');
    view.Add('a');
    EXPECT_THAT(view, ElementsAre('c', 'a', 'd', 'a'));
    EXPECT_THAT(source, ElementsAre('a', 'b', 'c', 'd'));
}

TEST_F(ListProxies, RemoveOnlyFirstMatch) {
    positions = {2, 0, 2, 0};
    EXPECT_TRUE(view.Remove('a'));
    EXPECT_THAT(view, ElementsAre('c', 'c', 'a'));
    EXPECT_THAT(source, ElementsAre('a', 'b', 'c'));
}

TEST_F(ListProxies, CannotRemoveElementOutsideView) {
    EXPECT_FALSE(view.Remove('b'));
    EXPECT_THAT(source, ElementsAre('a', 'b', 'c'));
}

TEST_F(ListProxies, CanBeEditedWithoutChangingSource) {
    view.Set(0, 'b');
    EXPECT_THAT(view, ElementsAre('b', 'a'));
    view.Insert(1, 'c');
    EXPECT_THAT(view, ElementsAre('b', 'c', 'a'));
    view.Clear();
    EXPECT_THAT(view, ElementsAre());
    EXPECT_THAT(source, ElementsAre('a', 'b', 'c'));
}

TEST_F(ListProxies, CanBeCopiedToOffset) {
    std::vector<char> copy(3, '-');
    view.CopyTo(copy, 1);
    EXPECT_THAT(copy, ElementsAre('-', 'c', 'a'));
}

TEST_F(ListProxies, CannotBeCopiedPastEnd) {
    std::vector<char> copy(3);
    EXPECT_THROW(view.CopyTo(copy, 2), std::out_of_range);
}

TEST_F(ListProxies, RejectInvalidPositions) {
    positions = {9};
    EXPECT_THROW(view[0], std::out_of_range);
}

TEST(ListProxy, ConstSourceRejectsNewElements) {
    const std::vector<char> source = {'a', 'b'};
    std::vector<int32_t> positions;
    ListProxy view(source, positions);
    view.Add('b');
    EXPECT_THROW(view.Add('x'), std::logic_error);
    EXPECT_THROW(view.Insert(0, 'x'), std::logic_error);
    EXPECT_THAT(view, ElementsAre('b'));
}

}  // namespace
}  // namespace ruvo
