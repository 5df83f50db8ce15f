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

/// Specifies how a binary search handles missing and duplicate keys. The values are flags that can
/// be combined.
enum class BinarySearchMethod : int32_t {
    /// Finds any match, or returns -1 if there is none.
    Exact = 0,
    /// Finds a match or, if there is none, the largest smaller element. If all elements are larger,
    /// returns the index one before the start of the range.
    FloorClosest = 5,
    /// Finds a match or, if there is none, the smallest larger element. If all elements are
    /// smaller, returns the index one past the end of the range.
    CeilClosest = 6,
    /// Finds the first match, or returns -1 if there is none.
    FirstExact = 40,
    /// Finds the last match, or returns -1 if there is none.
    LastExact = 48,
};

constexpr BinarySearchMethod operator|(BinarySearchMethod a, BinarySearchMethod b) {
    return static_cast<BinarySearchMethod>(static_cast<int32_t>(a) | static_cast<int32_t>(b));
}

/// Helper functions for lists. Comparers are three-way, like `std::compare_three_way`.
namespace ShortCut {

/// Returns the index of `key` in a sorted list, using a binary search, or -1 if the list is empty.
/// Both bounds are inclusive. A negative `upperBoundIndex` counts from the end of the list.
template <std::ranges::random_access_range List, class Comparer = std::compare_three_way>
int BinarySearchIndex(const List& sortedList, const std::ranges::range_value_t<List>& key,
                      BinarySearchMethod method = BinarySearchMethod::Exact,
                      int lowerBoundIndex = 0, int upperBoundIndex = -1, Comparer comparer = {});

/// Inserts an item into a sorted list, before any equal items.
template <class T, class Comparer = std::compare_three_way>
void InsertInOrdered(std::vector<T>& sortedList, std::type_identity_t<T> item,
                     Comparer comparer = {}, int fromIndex = 0, int toIndex = -1);

/// Inserts multiple items into a sorted list. Equivalent to inserting them one by one.
template <class T, std::ranges::input_range Items, class Comparer = std::compare_three_way>
    requires(!std::convertible_to<Items, T>)
void InsertInOrdered(std::vector<T>& sortedList, Items&& items, Comparer comparer = {},
                     int fromIndex = 0, int toIndex = -1);

/// Converts the elements to strings and joins them with `seperator`.
template <std::ranges::input_range Sequence>
std::string ToElementsString(Sequence&& enumerable, std::string_view seperator = ", ");

/// Removes and returns a random element. Returns `T{}` if the list is empty.
template <class T>
T PickAndRemoveRandomItem(std::vector<T>& list);

/// Returns a random point within the area, including its edges.
Vector2 RandomPoint(const Rect& area);
Vector3 RandomPoint(const Bounds& area);

}  // namespace ShortCut
}  // namespace ruvo

#include "core/ShortCutDetail.h"
