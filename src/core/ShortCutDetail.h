#pragma once

#include <algorithm>
#include <string>
#include <utility>

#include "core/Arguments.h"
#include "core/ShortCut.h"

namespace ruvo::ShortCut {

template <std::ranges::random_access_range List, class Comparer>
int BinarySearchIndex(const List& sortedList, const std::ranges::range_value_t<List>& key,
                      BinarySearchMethod method, int lowerBoundIndex, int upperBoundIndex,
                      Comparer comparer) {
    const auto hasFlags = [method](BinarySearchMethod flags) { return (method | flags) == method; };
    const bool first = hasFlags(BinarySearchMethod::FirstExact);
    const bool last = hasFlags(BinarySearchMethod::LastExact);

    const int count = static_cast<int>(std::ranges::size(sortedList));
    if (count == 0) return -1;
    if (lowerBoundIndex < 0 || lowerBoundIndex >= count) {
        throw OutOfRange("lowerBoundIndex", lowerBoundIndex,
                         Format("Lower bound index must be greater or equals to 0 but smaller than "
                                "input length ({0}).",
                                count));
    }
    int high = upperBoundIndex < 0 ? upperBoundIndex + count : upperBoundIndex;
    if (high < lowerBoundIndex || high >= count) {
        throw OutOfRange("upperBoundIndex", high,
                         Format("Upper bound index must be greater or equals to lower bound index "
                                "({0}) but smaller than input length ({1}).",
                                lowerBoundIndex, count));
    }

    const auto elementAt = [&](int index) -> decltype(auto) {
        return std::ranges::begin(sortedList)[index];
    };
    int low = lowerBoundIndex;
    while (high >= low) {
        const int span = high - low;
        const int middle = low + span / 2;
        const auto order = comparer(elementAt(middle), key);
        if (order < 0) {
            low = middle + 1;
        } else if (order > 0) {
            high = middle - 1;
        } else if (!first && !last) {
            return middle;
        } else if (span <= 1) {
            return !first && comparer(key, elementAt(high)) == 0 ? high : middle;
        } else if (last) {
            low = middle;
        } else {
            high = middle;
        }
    }
    if (hasFlags(BinarySearchMethod::FloorClosest)) return high;
    return hasFlags(BinarySearchMethod::CeilClosest) ? low : -1;
}

template <class T, class Comparer>
void InsertInOrdered(std::vector<T>& sortedList, std::type_identity_t<T> item, Comparer comparer,
                     int fromIndex, int toIndex) {
    const int index = BinarySearchIndex(
        sortedList, item, BinarySearchMethod::FirstExact | BinarySearchMethod::CeilClosest,
        fromIndex, toIndex, comparer);
    sortedList.insert(sortedList.begin() + std::max(index, 0), std::move(item));
}

template <class T, std::ranges::input_range Items, class Comparer>
    requires(!std::convertible_to<Items, T>)
void InsertInOrdered(std::vector<T>& sortedList, Items&& items, Comparer comparer, int fromIndex,
                     int toIndex) {
    int previousIndex = -1;
    for (auto&& element : items) {
        T item = std::forward<decltype(element)>(element);
        // The item belongs either before or after the previous one, so only search that side.
        int from = fromIndex, to = toIndex;
        if (previousIndex >= 0) {
            const auto order = comparer(sortedList[static_cast<std::size_t>(previousIndex)], item);
            if (order <= 0) from = previousIndex;
            if (order >= 0) to = previousIndex;
        }
        previousIndex = BinarySearchIndex(
            sortedList, item, BinarySearchMethod::FirstExact | BinarySearchMethod::CeilClosest,
            from, to, comparer);
        previousIndex = std::max(previousIndex, 0);
        sortedList.insert(sortedList.begin() + previousIndex, std::move(item));
        if (toIndex >= 0) ++toIndex;
    }
}

namespace detail {

/// Returns a random index into a list of `count` elements.
int RandomIndex(int count);

}  // namespace detail

template <std::ranges::input_range Sequence>
std::string ToElementsString(Sequence&& enumerable, std::string_view seperator) {
    std::string text;
    bool isFirst = true;
    for (auto&& element : enumerable) {
        if (!isFirst) text += seperator;
        text += FormatArgument(element).Show();
        isFirst = false;
    }
    return text;
}

template <class T>
T PickAndRemoveRandomItem(std::vector<T>& list) {
    if (list.empty()) return T{};
    const auto picked = list.begin() + detail::RandomIndex(static_cast<int>(list.size()));
    T item = std::move(*picked);
    list.erase(picked);
    return item;
}

}  // namespace ruvo::ShortCut
