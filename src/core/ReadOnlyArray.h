#pragma once

#include <algorithm>
#include <concepts>
#include <ranges>
#include <span>
#include <type_traits>
#include <vector>

#include "core/Arguments.h"

namespace ruvo {

/// Satisfied by types with `operator==`. `ReadOnlyArray` compares elements of all other types by
/// address.
template <class T>
concept ComparableByValue = std::equality_comparable<T>;

template <class T>
bool AreEqual(const T& a, const T& b) {
    if constexpr (ComparableByValue<T>) {
        return a == b;
    } else {
        return &a == &b;
    }
}

/// A read-only view of an array. The array must outlive the view.
///
/// Functions that search for an index return -1 if nothing matches. Invalid indices throw
/// std::out_of_range.
template <class T>
class ReadOnlyArray {
public:
    /// The result of `Find`: a copy of the element if `T` is `ComparableByValue`, otherwise a
    /// pointer to it. If nothing matches, the result is `T{}` or null.
    using FindResult = std::conditional_t<ComparableByValue<T>, T, const T*>;

    ReadOnlyArray() = default;
    ReadOnlyArray(std::span<const T> array) : array(array) {}
    ReadOnlyArray(const std::vector<T>& array) : array(array) {}
    ReadOnlyArray(std::vector<T>&& temporary) = delete;

    int Count() const { return static_cast<int>(array.size()); }
    const T& operator[](int index) const;
    auto begin() const { return array.begin(); }
    auto end() const { return array.end(); }

    bool Contains(const T& value) const { return IndexOf(value) >= 0; }
    int IndexOf(const T& value) const { return FindIndex(EqualTo(value)); }
    int IndexOf(const T& value, int startIndex) const {
        return FindIndex(startIndex, EqualTo(value));
    }
    int IndexOf(const T& value, int startIndex, int count) const;
    /// Returns the index of the last occurrence of `value`, searching backwards from the end or
    /// from `startIndex`.
    int LastIndexOf(const T& value) const { return FindLastIndex(EqualTo(value)); }
    int LastIndexOf(const T& value, int startIndex) const {
        return LastIndexOf(value, startIndex, startIndex < Count() ? startIndex + 1 : 0);
    }
    int LastIndexOf(const T& value, int startIndex, int count) const;

    int FindIndex(std::predicate<const T&> auto match) const { return FindIndex(0, match); }
    int FindIndex(int startIndex, std::predicate<const T&> auto match) const;
    int FindIndex(int startIndex, int count, std::predicate<const T&> auto match) const;
    /// Returns the index of the last match at or after `startIndex`. If `count` is specified, only
    /// searches that many elements.
    int FindLastIndex(std::predicate<const T&> auto match) const { return FindLastIndex(0, match); }
    int FindLastIndex(int startIndex, std::predicate<const T&> auto match) const;
    int FindLastIndex(int startIndex, int count, std::predicate<const T&> auto match) const;

    FindResult Find(std::predicate<const T&> auto match) const { return At(FindIndex(match)); }
    FindResult FindLast(std::predicate<const T&> auto match) const {
        return At(FindLastIndex(match));
    }
    std::vector<FindResult> FindAll(std::predicate<const T&> auto match) const;
    bool Exists(std::predicate<const T&> auto match) const { return FindIndex(match) >= 0; }
    bool TrueForAll(std::predicate<const T&> auto match) const {
        return std::ranges::all_of(array, match);
    }

    /// Copies elements to `destination`. Throws std::invalid_argument if they don't fit.
    void CopyTo(std::ranges::random_access_range auto&& destination, int index = 0) const {
        CopyTo(0, destination, index, Count());
    }
    void CopyTo(int sourceIndex, std::ranges::random_access_range auto&& destination,
                int destinationIndex, int length) const;
    template <class Output>
    std::vector<Output> ConvertTo(std::invocable<const T&> auto converter) const;

private:
    static auto EqualTo(const T& value) {
        return [&value](const T& element) { return AreEqual(element, value); };
    }
    FindResult At(int index) const;
    void CheckRange(int startIndex, int count) const;

    std::span<const T> array;
};

template <class T>
const T& ReadOnlyArray<T>::operator[](int index) const {
    if (index < 0 || index >= Count()) throw OutOfRange("index", index);
    return array[static_cast<std::size_t>(index)];
}

template <class T>
typename ReadOnlyArray<T>::FindResult ReadOnlyArray<T>::At(int index) const {
    if (index < 0) return FindResult{};
    if constexpr (ComparableByValue<T>) {
        return (*this)[index];
    } else {
        return &(*this)[index];
    }
}

template <class T>
void ReadOnlyArray<T>::CheckRange(int startIndex, int count) const {
    if (startIndex < 0 || startIndex > Count()) throw OutOfRange("startIndex", startIndex);
    if (count > Count() - startIndex) throw OutOfRange("count", count);
}

template <class T>
int ReadOnlyArray<T>::IndexOf(const T& value, int startIndex, int count) const {
    if (count < 0) throw OutOfRange("count", count);
    return FindIndex(startIndex, count, EqualTo(value));
}

template <class T>
int ReadOnlyArray<T>::LastIndexOf(const T& value, int startIndex, int count) const {
    if (startIndex < 0 || startIndex >= Count()) throw OutOfRange("startIndex", startIndex);
    if (count < 0 || count > startIndex + 1) throw OutOfRange("count", count);
    return FindLastIndex(startIndex - count + 1, count, EqualTo(value));
}

template <class T>
int ReadOnlyArray<T>::FindIndex(int startIndex, std::predicate<const T&> auto match) const {
    return FindIndex(startIndex, std::max(Count() - startIndex, 0), match);
}

template <class T>
int ReadOnlyArray<T>::FindIndex(int startIndex, int count,
                                std::predicate<const T&> auto match) const {
    CheckRange(startIndex, count);
    for (int i = startIndex; i < startIndex + count; ++i) {
        if (match((*this)[i])) return i;
    }
    return -1;
}

template <class T>
int ReadOnlyArray<T>::FindLastIndex(int startIndex, std::predicate<const T&> auto match) const {
    return FindLastIndex(startIndex, std::max(Count() - startIndex, 0), match);
}

template <class T>
int ReadOnlyArray<T>::FindLastIndex(int startIndex, int count,
                                    std::predicate<const T&> auto match) const {
    CheckRange(startIndex, count);
    for (int i = startIndex + std::max(count, 0) - 1; i >= startIndex; --i) {
        if (match((*this)[i])) return i;
    }
    return -1;
}

template <class T>
std::vector<typename ReadOnlyArray<T>::FindResult> ReadOnlyArray<T>::FindAll(
    std::predicate<const T&> auto match) const {
    std::vector<FindResult> matches;
    for (int i = 0; i < Count(); ++i) {
        if (match((*this)[i])) matches.push_back(At(i));
    }
    return matches;
}

template <class T>
void ReadOnlyArray<T>::CopyTo(int sourceIndex, std::ranges::random_access_range auto&& destination,
                              int destinationIndex, int length) const {
    if (sourceIndex < 0) throw OutOfRange("sourceIndex", sourceIndex);
    if (destinationIndex < 0) throw OutOfRange("destinationIndex", destinationIndex);
    if (length < 0) throw OutOfRange("length", length);
    if (length > Count() - sourceIndex ||
        length > std::ranges::ssize(destination) - destinationIndex) {
        throw std::invalid_argument("The range exceeds the source or the destination");
    }
    std::copy_n(begin() + sourceIndex, length, std::ranges::begin(destination) + destinationIndex);
}

template <class T>
template <class Output>
std::vector<Output> ReadOnlyArray<T>::ConvertTo(std::invocable<const T&> auto converter) const {
    std::vector<Output> results;
    results.reserve(array.size());
    for (const T& element : array) results.push_back(converter(element));
    return results;
}

}  // namespace ruvo
