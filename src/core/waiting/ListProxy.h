#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <ranges>
#include <span>
#include <stdexcept>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/ReadOnlyArray.h"

namespace ruvo {

/// An indirect view of a list: element i is `source[proxy[i]]`. Modifying the view only modifies
/// `proxy`, except that new elements are also appended to `source`.
///
/// Both lists must outlive the view. If `Positions` is `const`, the view is read-only. If `Source`
/// is `const`, adding an element that `source` doesn't contain throws std::logic_error.
template <class Source, class Positions = std::vector<int32_t>>
class ListProxy {
public:
    using T = std::ranges::range_value_t<Source>;
    class Iterator;
    using value_type = T;
    using const_iterator = Iterator;

    ListProxy(Source& source, Positions& proxy) : source(&source), proxy(&proxy) {}

    Source& GetSource() const { return *source; }
    Positions& RemapProxy() const { return *proxy; }

    int Count() const { return static_cast<int>(proxy->size()); }
    /// Returns the element at `index` in the view. Throws std::out_of_range if `index` or
    /// `proxy[index]` is invalid.
    const T& operator[](int index) const;
    Iterator begin() const { return {this, 0}; }
    Iterator end() const { return {this, Count()}; }

    bool Contains(const T& item) const { return IndexOf(item) >= 0; }
    /// Returns the item's index in the view, or -1 if it isn't found. If the source contains
    /// duplicates, only the first one is considered.
    int IndexOf(const T& item) const;
    void CopyTo(std::span<T> array, int arrayIndex = 0) const;

    void Set(int index, const T& item) {
        auto& position = proxy->at(static_cast<std::size_t>(index));
        position = GetSourceIndex(item, true);
    }
    void Add(const T& item) { proxy->push_back(GetSourceIndex(item, true)); }
    void Insert(int index, const T& item);
    bool Remove(const T& item);
    void RemoveAt(int index);
    /// Clears the view without changing the source.
    void Clear() { proxy->clear(); }

    /// Returns the index of the item's first occurrence in the source, or -1 if there is none. If
    /// `addIfNotExist` is true, a missing item is first appended to the source.
    int32_t GetSourceIndex(const T& item, bool addIfNotExist) const;

private:
    Source* source;
    Positions* proxy;
};

template <class Source, class Positions>
class ListProxy<Source, Positions>::Iterator {
public:
    using value_type = T;
    using difference_type = std::ptrdiff_t;

    Iterator() = default;
    Iterator(const ListProxy* list, int index) : list(list), index(index) {}

    const T& operator*() const { return (*list)[index]; }
    Iterator& operator++() {
        ++index;
        return *this;
    }
    Iterator operator++(int) { return {list, index++}; }
    bool operator==(const Iterator&) const = default;

private:
    const ListProxy* list = nullptr;
    int index = 0;
};

template <class Source, class Positions>
auto ListProxy<Source, Positions>::operator[](int index) const -> const T& {
    const int32_t sourceIndex = proxy->at(static_cast<std::size_t>(index));
    if (sourceIndex < 0 || sourceIndex >= std::ranges::ssize(*source))
        throw OutOfRange("position", sourceIndex);
    return std::ranges::begin(*source)[sourceIndex];
}

template <class Source, class Positions>
int ListProxy<Source, Positions>::IndexOf(const T& item) const {
    const int32_t sourceIndex = GetSourceIndex(item, false);
    const auto found = std::find(proxy->begin(), proxy->end(), sourceIndex);
    return sourceIndex < 0 || found == proxy->end() ? -1 : static_cast<int>(found - proxy->begin());
}

template <class Source, class Positions>
void ListProxy<Source, Positions>::CopyTo(std::span<T> array, int arrayIndex) const {
    if (arrayIndex < 0 || static_cast<int64_t>(array.size()) - arrayIndex < Count()) {
        throw OutOfRange("arrayIndex", arrayIndex);
    }
    std::copy(begin(), end(), array.begin() + arrayIndex);
}

template <class Source, class Positions>
void ListProxy<Source, Positions>::Insert(int index, const T& item) {
    if (index < 0 || index > Count()) throw OutOfRange("index", index);
    const int32_t sourceIndex = GetSourceIndex(item, true);
    proxy->insert(proxy->begin() + index, sourceIndex);
}

template <class Source, class Positions>
bool ListProxy<Source, Positions>::Remove(const T& item) {
    const int index = IndexOf(item);
    if (index >= 0) RemoveAt(index);
    return index >= 0;
}

template <class Source, class Positions>
void ListProxy<Source, Positions>::RemoveAt(int index) {
    if (index < 0 || index >= Count()) throw OutOfRange("index", index);
    proxy->erase(proxy->begin() + index);
}

template <class Source, class Positions>
int32_t ListProxy<Source, Positions>::GetSourceIndex(const T& item, bool addIfNotExist) const {
    const auto found = std::find_if(source->begin(), source->end(),
                                    [&](const T& element) { return AreEqual(element, item); });
    if (found != source->end()) return static_cast<int32_t>(found - source->begin());
    if (!addIfNotExist) return -1;
    if constexpr (std::is_const_v<Source>) {
        throw std::logic_error("Cannot alter a read-only collection.");
    } else {
        source->push_back(item);
        return static_cast<int32_t>(source->size() - 1);
    }
}

}  // namespace ruvo
