#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <ranges>
#include <string>
#include <string_view>
#include <vector>

#include "base/Vectors.h"

namespace ruvo {

/// How a binary search handles missing and duplicate keys. The values are bit masks and can be
/// combined.
enum class BinarySearchMethod : int32_t {
    /// Finds any equal element. Returns -1 if there is none.
    Exact = 0,
    /// If there is no equal element, finds the next lower one, or the index before the range.
    FloorClosest = 5,
    /// If there is no equal element, finds the next higher one, or the index after the range.
    CeilClosest = 6,
    /// Finds the first or last equal element. Returns -1 if there is none.
    FirstExact = 40,
    LastExact = 48,
};

constexpr BinarySearchMethod operator|(BinarySearchMethod a, BinarySearchMethod b) {
    return static_cast<BinarySearchMethod>(static_cast<int32_t>(a) | static_cast<int32_t>(b));
}

/// List helpers. Comparers return a three-way result, like `std::compare_three_way`.
namespace ShortCut {

/// Performs a binary search between two indices, inclusive. A negative `upperBoundIndex` counts
/// from the end of the list.
template <std::ranges::random_access_range List, class Comparer = std::compare_three_way>
int BinarySearchIndex(const List& sortedList, const std::ranges::range_value_t<List>& key,
                      BinarySearchMethod method = BinarySearchMethod::Exact,
                      int lowerBoundIndex = 0, int upperBoundIndex = -1, Comparer comparer = {});

/// Inserts an item into a sorted list, before any equal items.
template <class T, class Comparer = std::compare_three_way>
void InsertInOrdered(std::vector<T>& sortedList, std::type_identity_t<T> item,
                     Comparer comparer = {}, int fromIndex = 0, int toIndex = -1);

/// Inserts several items. The result is the same as if they were inserted one by one.
template <class T, std::ranges::input_range Items, class Comparer = std::compare_three_way>
    requires(!std::convertible_to<Items, T>)
void InsertInOrdered(std::vector<T>& sortedList, Items&& items, Comparer comparer = {},
                     int fromIndex = 0, int toIndex = -1);

/// Converts the elements to text and joins them with `seperator`.
template <std::ranges::input_range Sequence>
std::string ToElementsString(Sequence&& enumerable, std::string_view seperator = ", ");

/// Removes and returns a random element. Returns `T{}` if the list is empty.
template <class T>
T PickAndRemoveRandomItem(std::vector<T>& list);

/// Returns a random point in the area, including its edges.
Vector2 RandomPoint(const Rect& area);
Vector3 RandomPoint(const Bounds& area);

}  // namespace ShortCut
}  // namespace ruvo

#include "core/ShortCutDetail.h"
