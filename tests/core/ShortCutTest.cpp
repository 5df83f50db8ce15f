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
using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

TEST(ShortCut, BinarySearchSupportsEveryMethod) {
    const std::vector<int> list = {1, 4, 4, 4, 4, 9};
    const std::vector<int> keys = {0, 1, 4, 5, 10};
    const struct {
        const char* name;
        BinarySearchMethod method;
        /// The expected index for each key.
        std::vector<int> indices;
    } cases[] = {
        {"FirstExact | FloorClosest", FirstExact | FloorClosest, {-1, 0, 1, 4, 5}},
        {"FirstExact | CeilClosest", FirstExact | CeilClosest, {0, 0, 1, 5, 6}},
        {"LastExact | FloorClosest", LastExact | FloorClosest, {-1, 0, 4, 4, 5}},
        {"LastExact | CeilClosest", LastExact | CeilClosest, {0, 0, 4, 5, 6}},
        {"FirstExact", FirstExact, {-1, 0, 1, -1, -1}},
        {"LastExact", LastExact, {-1, 0, 4, -1, -1}},
        {"FloorClosest", FloorClosest, {-1, 0, 2, 4, 5}},
        {"CeilClosest", CeilClosest, {0, 0, 2, 5, 6}},
        {"Exact", Exact, {-1, 0, 2, -1, -1}},
    };
    for (const auto& [name, method, indices] : cases) {
        for (std::size_t i = 0; i < keys.size(); ++i) {
            EXPECT_EQ(ShortCut::BinarySearchIndex(list, keys[i], method), indices[i])
                << name << ", key " << keys[i];
        }
    }
}

TEST(ShortCut, BinarySearchStaysWithinBounds) {
    const std::vector<int> list = {10, 20, 20, 20, 30};
    constexpr int first = 0;
    constexpr int third = 2;
    constexpr int secondLast = -2;
    EXPECT_EQ(ShortCut::BinarySearchIndex(list, 5, CeilClosest, third), 2);
    EXPECT_EQ(ShortCut::BinarySearchIndex(list, 5, FloorClosest, third), 1)
        << "all elements from the third one on are greater";
    EXPECT_EQ(ShortCut::BinarySearchIndex(list, 30, FloorClosest, first, secondLast), 3);
}

TEST(ShortCut, BinarySearchRejectsInvalidBounds) {
    const std::vector<int> list = {10, 20, 20, 20, 30};
    EXPECT_THAT([&] { ShortCut::BinarySearchIndex(list, 5, Exact, 5); },
                ThrowsMessage<std::out_of_range>(
                    AllOf(HasSubstr("lowerBoundIndex = 5"), HasSubstr("input length (5)."))));
    EXPECT_THAT([&] { ShortCut::BinarySearchIndex(list, 5, Exact, 0, -6); },
                ThrowsMessage<std::out_of_range>(HasSubstr("upperBoundIndex = -1")));
    EXPECT_EQ(ShortCut::BinarySearchIndex(std::vector<int>{}, 5, FloorClosest, 5), -1)
        << "an empty list has no valid bounds";
}

struct Entry {
    int key;
    char name;
    auto operator<=>(const Entry& other) const { return key <=> other.key; }
    bool operator==(const Entry& other) const { return key == other.key; }
};

/// Describes each entry by its key and its name, such as "5a".
std::vector<std::string> Describe(const std::vector<Entry>& list) {
    std::vector<std::string> texts;
    for (const Entry& entry : list) texts.push_back(std::to_string(entry.key) + entry.name);
    return texts;
}

TEST(ShortCut, InsertsInFrontOfEqualItems) {
    const std::vector<Entry> items = {{5, 'a'}, {1, 'b'}, {5, 'c'}, {9, 'd'}, {5, 'e'}, {5, 'f'}};
    std::vector<Entry> list = {{2, 'x'}, {7, 'y'}};
    std::vector<Entry> sameList = list;

    for (const Entry& item : items) ShortCut::InsertInOrdered(list, item);
    ShortCut::InsertInOrdered(sameList, items);

    const auto expected = ElementsAre("1b", "2x", "5f", "5e", "5c", "5a", "7y", "9d");
    EXPECT_THAT(Describe(list), expected) << "inserted one by one";
    EXPECT_THAT(Describe(sameList), expected) << "inserted all at once";
}

TEST(ShortCut, InsertsInOrderOfComparer) {
    std::vector<int> descending;
    ShortCut::InsertInOrdered(descending, std::vector{2, 3, 1}, [](int a, int b) { return b - a; });
    EXPECT_THAT(descending, ElementsAre(3, 2, 1));
}

TEST(ShortCut, SliceAcceptsNegativeIndices) {
    const std::vector<char> list = {'a', 'b', 'c', 'd'};
    EXPECT_THAT(ShortCut::Slice(list, 1), ElementsAre('b', 'c', 'd'));
    EXPECT_THAT(ShortCut::Slice(list, 1, 3), ElementsAre('b', 'c'));
    EXPECT_THAT(ShortCut::Slice(list, 1, -1), ElementsAre('b', 'c'));
    EXPECT_THAT(ShortCut::Slice(list, 2, 2), ElementsAre());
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

TEST(ShortCut, GetOrDefaultAddsMissingValues) {
    std::map<std::string, int> map;
    EXPECT_EQ(ShortCut::GetOrDefault(std::as_const(map), "key", 5), 5);
    EXPECT_TRUE(map.empty()) << "a constant map can't be changed";
    EXPECT_EQ(ShortCut::GetOrDefault(map, "key", 5), 5);
    EXPECT_EQ(ShortCut::GetOrDefault(map, "key", 7), 5);
}

TEST(ShortCut, GetOrConstructAddsMissingObjects) {
    OrderedMap<int, std::shared_ptr<int>> map;
    const std::shared_ptr<int> object = ShortCut::GetOrConstruct(map, 1);
    ASSERT_NE(object, nullptr);
    EXPECT_EQ(ShortCut::GetOrConstruct(map, 1), object);
    EXPECT_NE(ShortCut::GetOrConstruct(std::as_const(map), 2), nullptr);
    EXPECT_EQ(map.Count(), 1u) << "a constant map can't be changed";
}

TEST(ShortCut, ConvertsSequencesOfUnknownLength) {
    auto oddNumbers = std::views::iota(1, 6) | std::views::filter([](int n) { return n % 2; });
    EXPECT_EQ(ShortCut::GetCount(oddNumbers), -1);
    EXPECT_THAT(ShortCut::ConvertArray(oddNumbers, [](int n) { return n * 0.5; }),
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

TEST(ShortCut, RandomPointsAreWithinRect) {
    Services services;
    const Rect rect = {{-1, 10}, {1, 15}};
    std::set<float> coordinates;
    for (int i = 0; i < 100; ++i) {
        const Vector2 point = ShortCut::RandomPoint(rect);
        EXPECT_TRUE(rect.Contains(point)) << '(' << point.x << ", " << point.y << ')';
        coordinates.insert({point.x, point.y});
    }
    EXPECT_GT(coordinates.size(), 180u) << "both coordinates vary";
}

TEST(ShortCut, RandomPointsAreWithinBox) {
    Services services;
    const auto isBetween = [](float min, float max) {
        return testing::AllOf(testing::Ge(min), testing::Le(max));
    };
    const Bounds box = {.center = {1, 20, 40}, .extents = {1, 2, 3}};
    std::set<float> coordinates;
    for (int i = 0; i < 100; ++i) {
        const Vector3 point = ShortCut::RandomPoint(box);
        EXPECT_THAT(point.x, isBetween(0, 2));
        EXPECT_THAT(point.y, isBetween(18, 22));
        EXPECT_THAT(point.z, isBetween(37, 43));
        coordinates.insert({point.x, point.y, point.z});
    }
    EXPECT_GT(coordinates.size(), 270u) << "all three coordinates vary";

    const Bounds pointLikeBox = {.center = {1, 2, 3}, .extents = {}};
    EXPECT_EQ(ShortCut::RandomPoint(pointLikeBox), Vector3(1, 2, 3));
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

TEST_F(ReadOnlyNumbers, CanBeSearchedInEitherDirection) {
    EXPECT_EQ(view.IndexOf(7, 1), 2);
    EXPECT_EQ(view.IndexOf(7, 5), -1);
    EXPECT_EQ(view.IndexOf(7, 3, 1), -1) << "only one number is searched";
    EXPECT_EQ(view.LastIndexOf(7), 4);
    EXPECT_EQ(view.LastIndexOf(7, 3), 2);
    EXPECT_EQ(view.LastIndexOf(7, 3, 1), -1) << "only one number is searched";
}

TEST_F(ReadOnlyNumbers, CanBeSearchedByCondition) {
    EXPECT_EQ(view.FindLastIndex(2, IsEight), 3);
    EXPECT_EQ(view.FindLastIndex(0, 3, IsEight), 1) << "only the first three numbers are searched";
    EXPECT_EQ(view.FindIndex(1, -3, IsEight), -1) << "a negative range is empty";
    EXPECT_EQ(view.Find([](int number) { return number > 8; }), 0) << "there is no such number";
    EXPECT_THAT(view.FindAll(IsEight), ElementsAre(8, 8));
}

TEST_F(ReadOnlyNumbers, RejectInvalidRanges) {
    EXPECT_THROW(view[5], std::out_of_range);
    EXPECT_THROW(view[-1], std::out_of_range);
    EXPECT_THROW(view.IndexOf(7, 6), std::out_of_range);
    EXPECT_THROW(view.IndexOf(7, 1, -3), std::out_of_range);
    EXPECT_THROW(view.LastIndexOf(7, std::numeric_limits<int>::max()), std::out_of_range);
    EXPECT_THROW(view.LastIndexOf(7, 1, 3), std::out_of_range);
    EXPECT_THROW(view.FindIndex(3, 3, IsEight), std::out_of_range);
}

TEST_F(ReadOnlyNumbers, CanBeCopiedPartly) {
    std::array<long, 4> copy{};
    constexpr int count = 2;
    view.CopyTo(1, copy, 2, count);
    EXPECT_THAT(copy, ElementsAre(0, 0, 8, 7)) << "indices 1 and 2 are copied to 2 and 3";
    EXPECT_THROW(view.CopyTo(1, copy, 3, count), std::invalid_argument) << "the array is too short";
    EXPECT_THROW(view.CopyTo(-1, copy, 0, count), std::out_of_range);
}

TEST(ReadOnlyArray, ComparesRowsWithoutEqualityByAddress) {
    struct Row {
        int id;
    };
    const std::vector<Row> rows = {{1}, {2}, {2}};
    const ReadOnlyArray<Row> view = rows;
    EXPECT_EQ(view.IndexOf(rows[2]), 2);
    EXPECT_FALSE(view.Contains(Row{2}));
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
    EXPECT_THAT(source, ElementsAre('a', 'b', 'c', 'd'));
    EXPECT_THAT(positions, ElementsAre(2, 0, 3, 0));
}

TEST_F(ListProxies, RemoveOnlyFirstMatch) {
    positions = {2, 0, 2, 0};
    EXPECT_TRUE(view.Remove('a'));
    EXPECT_THAT(view, ElementsAre('c', 'c', 'a'));
    EXPECT_FALSE(view.Remove('b')) << "it is only in the source";
    EXPECT_THAT(source, ElementsAre('a', 'b', 'c'));
}

TEST_F(ListProxies, CanBeEditedWithoutChangingSource) {
    view.Set(0, 'b');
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
    EXPECT_THROW(view.CopyTo(copy, 2), std::out_of_range) << "the array is too short";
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
