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
    struct Case {
        BinarySearchMethod method;
        std::vector<int> expectedIndices;
    };
    const std::vector<int> keys = {0, 1, 4, 5, 10};
    const Case cases[] = {
        {FirstExact | FloorClosest, {-1, 0, 1, 4, 5}},
        {FirstExact | CeilClosest, {0, 0, 1, 5, 6}},
        {LastExact | FloorClosest, {-1, 0, 4, 4, 5}},
        {LastExact | CeilClosest, {0, 0, 4, 5, 6}},
        {FirstExact, {-1, 0, 1, -1, -1}},
        {LastExact, {-1, 0, 4, -1, -1}},
        {FloorClosest, {-1, 0, 2, 4, 5}},
        {CeilClosest, {0, 0, 2, 5, 6}},
        {Exact, {-1, 0, 2, -1, -1}},
    };
    const std::vector<int> list = {1, 4, 4, 4, 4, 9};
    for (const Case& testCase : cases) {
        std::vector<int> indices;
        for (int key : keys)
            indices.push_back(ShortCut::BinarySearchIndex(list, key, testCase.method));
        EXPECT_EQ(indices, testCase.expectedIndices)
            << "method " << static_cast<int>(testCase.method);
    }
}

TEST(ShortCut, BinarySearchStaysWithinBounds) {
    const std::vector<int> list = {10, 20, 20, 20, 30};
    EXPECT_EQ(ShortCut::BinarySearchIndex(list, 5, CeilClosest, 2), 2);
    EXPECT_EQ(ShortCut::BinarySearchIndex(list, 5, FloorClosest, 2), 1);
    EXPECT_EQ(ShortCut::BinarySearchIndex(list, 30, FloorClosest, 0, -2), 3);
    EXPECT_EQ(ShortCut::BinarySearchIndex(std::vector<int>{}, 5, FloorClosest, 5), -1);
    EXPECT_THAT([&] { ShortCut::BinarySearchIndex(list, 5, Exact, 5); },
                ThrowsMessage<std::out_of_range>(
                    AllOf(HasSubstr("lowerBoundIndex = 5"), HasSubstr("input length (5)."))));
    EXPECT_THAT([&] { ShortCut::BinarySearchIndex(list, 5, Exact, 0, -6); },
                ThrowsMessage<std::out_of_range>(HasSubstr("upperBoundIndex = -1")));
}

struct Entry {
    int key;
    char name;
    auto operator<=>(const Entry& other) const { return key <=> other.key; }
    bool operator==(const Entry& other) const { return key == other.key; }
};

std::string Names(const std::vector<Entry>& list) {
    std::string names;
    for (const Entry& entry : list) names += entry.name;
    return names;
}

TEST(ShortCut, InsertsInFrontOfEqualItems) {
    const std::vector<Entry> items = {{5, 'a'}, {1, 'b'}, {5, 'c'}, {9, 'd'}, {5, 'e'}, {5, 'f'}};
    std::vector<Entry> single = {{2, 'x'}, {7, 'y'}};
    std::vector<Entry> several = single;
    for (const Entry& item : items) ShortCut::InsertInOrdered(single, item);
    ShortCut::InsertInOrdered(several, items);
    EXPECT_EQ(Names(single), "bxfecayd");
    EXPECT_EQ(Names(several), "bxfecayd");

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
    EXPECT_EQ(ShortCut::GetOrDefault(std::as_const(map), "k", 5), 5);
    EXPECT_TRUE(map.empty());
    EXPECT_EQ(ShortCut::GetOrDefault(map, "k", 5), 5);
    EXPECT_EQ(ShortCut::GetOrDefault(map, "k", 7), 5);

    OrderedMap<int, std::shared_ptr<int>> objects;
    const std::shared_ptr<int> constructedObject = ShortCut::GetOrConstruct(objects, 1);
    ASSERT_NE(constructedObject, nullptr);
    EXPECT_EQ(ShortCut::GetOrConstruct(objects, 1), constructedObject);
    EXPECT_NE(ShortCut::GetOrConstruct(std::as_const(objects), 2), nullptr);
    EXPECT_EQ(objects.Count(), 1u);
}

TEST(ShortCut, ConvertsAndJoinsSequences) {
    auto odd = std::views::iota(1, 6) | std::views::filter([](int n) { return n % 2; });
    EXPECT_EQ(ShortCut::GetCount(odd), -1);
    EXPECT_THAT(ShortCut::ConvertArray(odd, [](int n) { return n * 0.5; }),
                ElementsAre(0.5, 1.5, 2.5));
    EXPECT_EQ(ShortCut::ToElementsString(std::vector{3, -1, 4}), "3, -1, 4");
    EXPECT_EQ(ShortCut::ToElementsString(std::vector{3, -1, 4}, ""), "3-14");
    EXPECT_EQ(ShortCut::ToElementsString(std::vector<int>{}), "");
}

TEST(ShortCut, PicksRandomItemsAndPoints) {
    Services services;
    std::vector<int> allNumbers(30), pickOrders[2];
    std::iota(allNumbers.begin(), allNumbers.end(), 1);
    for (std::vector<int>& picked : pickOrders) {
        std::vector<int> list = allNumbers;
        while (!list.empty()) picked.push_back(ShortCut::PickAndRemoveRandomItem(list));
        EXPECT_THAT(picked, testing::UnorderedElementsAreArray(allNumbers));
        EXPECT_EQ(ShortCut::PickAndRemoveRandomItem(list), 0);
    }
    EXPECT_NE(pickOrders[0], pickOrders[1]);

    EXPECT_EQ(ShortCut::RandomPoint(Bounds{{1, 2, 3}, {}}), Vector3(1, 2, 3));
    std::set<float> coordinates;
    for (int i = 0; i < 100; ++i) {
        const Vector3 point3D = ShortCut::RandomPoint(Bounds{{1, 20, 40}, {1, 2, 3}});
        EXPECT_TRUE(point3D.x >= 0 && point3D.x <= 2 && point3D.y >= 18 && point3D.y <= 22 &&
                    point3D.z >= 37 && point3D.z <= 43);
        const Vector2 point = ShortCut::RandomPoint(Rect{{-1, 10}, {1, 15}});
        EXPECT_TRUE(point.x >= -1 && point.x <= 1 && point.y >= 10 && point.y <= 15);
        coordinates.insert({point3D.x, point3D.y, point3D.z, point.x, point.y});
    }
    EXPECT_GT(coordinates.size(), 450u) << "all five coordinates vary";
}

TEST(ReadOnlyArray, SearchesTheSharedArray) {
    std::vector<int> numbers = {7, 8, 7, 8, 9};
    const auto view = ShortCut::AsReadOnly(numbers);
    const auto isEight = [](int number) { return number == 8; };
    numbers[4] = 7;
    EXPECT_EQ(view[4], 7);
    EXPECT_EQ(view.IndexOf(7, 1), 2);
    EXPECT_EQ(view.IndexOf(7, 5), -1);
    EXPECT_EQ(view.IndexOf(7, 3, 1), -1);
    EXPECT_EQ(view.LastIndexOf(7), 4);
    EXPECT_EQ(view.LastIndexOf(7, 3), 2);
    EXPECT_EQ(view.LastIndexOf(7, 3, 1), -1);
    EXPECT_EQ(view.FindLastIndex(2, isEight), 3);
    EXPECT_EQ(view.FindLastIndex(0, 3, isEight), 1);
    EXPECT_EQ(view.FindIndex(1, -3, isEight), -1);
    EXPECT_EQ(view.Find([](int number) { return number > 8; }), 0);
    EXPECT_THAT(view.FindAll(isEight), ElementsAre(8, 8));

    EXPECT_THROW(view[5], std::out_of_range);
    EXPECT_THROW(view[-1], std::out_of_range);
    EXPECT_THROW(view.IndexOf(7, 6), std::out_of_range);
    EXPECT_THROW(view.IndexOf(7, 1, -3), std::out_of_range);
    EXPECT_THROW(view.LastIndexOf(7, std::numeric_limits<int>::max()), std::out_of_range);
    EXPECT_THROW(view.LastIndexOf(7, 1, 3), std::out_of_range);
    EXPECT_THROW(view.FindIndex(3, 3, isEight), std::out_of_range);

    std::array<long, 4> copy{};
    view.CopyTo(1, copy, 2, 2);
    EXPECT_THAT(copy, ElementsAre(0, 0, 8, 7));
    EXPECT_THROW(view.CopyTo(1, copy, 3, 2), std::invalid_argument);
    EXPECT_THROW(view.CopyTo(-1, copy, 0, 2), std::out_of_range);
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

TEST(ListProxy, MapsIndicesToSourceElements) {
    std::vector<char> source = {'a', 'b', 'c'};
    std::vector<int32_t> positions = {2, 0};
    ListProxy view(source, positions);
    EXPECT_THAT(view, ElementsAre('c', 'a'));
    EXPECT_EQ(view.IndexOf('a'), 1);
    EXPECT_FALSE(view.Contains('b'));
    EXPECT_FALSE(view.Remove('b'));

    view.Add('d');
    view.Add('a');
    EXPECT_THAT(source, ElementsAre('a', 'b', 'c', 'd'));
    EXPECT_THAT(positions, ElementsAre(2, 0, 3, 0));
    EXPECT_TRUE(view.Remove('a'));
    view.Set(0, 'b');
    view.Insert(1, 'c');
    EXPECT_THAT(view, ElementsAre('b', 'c', 'd', 'a'));

    std::vector<char> copy(5, '-');
    view.CopyTo(copy, 1);
    EXPECT_THAT(copy, ElementsAre('-', 'b', 'c', 'd', 'a'));
    EXPECT_THROW(view.CopyTo(copy, 2), std::out_of_range);

    positions = {9};
    EXPECT_THROW(view[0], std::out_of_range);
    view.Clear();
    EXPECT_EQ(source.size(), 4u);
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
