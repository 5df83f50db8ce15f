#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <ranges>
#include <string>
#include <string_view>
#include <vector>

#include "base/Vectors.h"
#include "core/ReadOnlyArray.h"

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

/// Helpers for lists and maps. A comparer is called with two elements and answers with something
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

/// Removes every element that equals `entry` and tells how many there were.
template <class T>
int RemoveAll(std::vector<T>& list, std::type_identity_t<T> entry) {
    return static_cast<int>(std::erase(list, entry));
}

/// The elements from `startIndex` up to, not including, `endIndex`. An end of 0 or less counts from
/// the end of the list.
template <class T>
std::vector<T> Slice(const std::vector<T>& source, int startIndex, int endIndex = 0);

/// The size of a sequence that knows it, else -1.
template <std::ranges::range Sequence>
int GetCount(Sequence&& source) {
    if constexpr (std::ranges::sized_range<Sequence>) {
        return static_cast<int>(std::ranges::size(source));
    } else {
        return -1;
    }
}

/// A T made without arguments; behind a shared pointer stands a new object.
template <class T>
T GenericConstruct();

/// The value of `key`, or a new one, which is stored unless the map is `const`.
template <class Map>
auto GetOrConstruct(Map& dictionary, const typename Map::key_type& key) ->
    typename Map::mapped_type&;
template <class Map>
auto GetOrConstruct(const Map& dictionary, const typename Map::key_type& key) ->
    typename Map::mapped_type;

/// The value of `key`, or `defaultValue`, which is stored unless the map is `const`.
template <class Map>
auto GetOrDefault(Map& dictionary, const typename Map::key_type& key,
                  typename Map::mapped_type defaultValue = {}) -> typename Map::mapped_type&;
template <class Map>
auto GetOrDefault(const Map& dictionary, const typename Map::key_type& key,
                  typename Map::mapped_type defaultValue = {}) -> typename Map::mapped_type;

/// The converted elements, in order.
template <std::ranges::input_range Sequence, class Converter>
auto ConvertArray(Sequence&& source, Converter converter);

/// The texts of the elements with `seperator` between them.
template <std::ranges::input_range Sequence>
std::string ToElementsString(Sequence&& enumerable, std::string_view seperator = ", ");

/// Removes an element chosen at random; an empty list gives none.
template <class T>
T PickAndRemoveRandomItem(std::vector<T>& list);

/// A point anywhere in the area, its edges included.
Vector2 RandomPoint(const Rect& area);
Vector3 RandomPoint(const Bounds& area);

/// A view of `source` that cannot change it. Of other lists than arrays a `const` reference serves.
template <class T>
ReadOnlyArray<T> AsReadOnly(const std::vector<T>& source) {
    return source;
}
template <class T>
void AsReadOnly(std::vector<T>&& temporary) = delete;

}  // namespace ShortCut
}  // namespace ruvo

#include "core/ShortCutDetail.h"
