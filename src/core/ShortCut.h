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

/// How a search answers; the values are sets of bits and can be combined.
enum class BinarySearchMethod : int32_t {
    /// Any equal element, or -1.
    Exact = 0,
    /// For an absent key the element below it, or the place before the range.
    FloorClosest = 5,
    /// For an absent key the element above it, or the place after the range.
    CeilClosest = 6,
    /// The first or the last of equal elements.
    FirstExact = 40,
    LastExact = 48,
};

constexpr BinarySearchMethod operator|(BinarySearchMethod a, BinarySearchMethod b) {
    return static_cast<BinarySearchMethod>(static_cast<int32_t>(a) | static_cast<int32_t>(b));
}

/// Helpers for lists. A comparer is called with two elements and answers with something
/// that is below, equal to or above 0.
namespace ShortCut {

/// Searches the elements from `lowerBoundIndex` to `upperBoundIndex`, both included; a negative
/// upper bound counts from the end.
template <std::ranges::random_access_range List, class Comparer = std::compare_three_way>
int BinarySearchIndex(const List& sortedList, const std::ranges::range_value_t<List>& key,
                      BinarySearchMethod method = BinarySearchMethod::Exact,
                      int lowerBoundIndex = 0, int upperBoundIndex = -1, Comparer comparer = {});

/// Inserts an item in front of those that equal it.
template <class T, class Comparer = std::compare_three_way>
void InsertInOrdered(std::vector<T>& sortedList, std::type_identity_t<T> item,
                     Comparer comparer = {}, int fromIndex = 0, int toIndex = -1);

/// Inserts several items, as if one by one.
template <class T, std::ranges::input_range Items, class Comparer = std::compare_three_way>
    requires(!std::convertible_to<Items, T>)
void InsertInOrdered(std::vector<T>& sortedList, Items&& items, Comparer comparer = {},
                     int fromIndex = 0, int toIndex = -1);

/// The texts of the elements with `seperator` between them.
template <std::ranges::input_range Sequence>
std::string ToElementsString(Sequence&& enumerable, std::string_view seperator = ", ");

/// Removes an element chosen at random. An empty list gives `T{}`.
template <class T>
T PickAndRemoveRandomItem(std::vector<T>& list);

/// A point anywhere in the area, its edges included.
Vector2 RandomPoint(const Rect& area);
Vector3 RandomPoint(const Bounds& area);

}  // namespace ShortCut
}  // namespace ruvo

#include "core/ShortCutDetail.h"
