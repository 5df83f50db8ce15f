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

/// Shows elements of a list through a list of positions in it: element i is
/// `source[positions[i]]`. Changes move positions; an element new to the source is appended there.
///
/// Both lists are shared and must outlive the view. A `const` list of positions makes the view
/// read-only; a `const` source refuses new elements.
template <class Source, class Positions = std::vector<int32_t>>
class ListProxy {
public:
    using T = std::ranges::range_value_t<Source>;
    class Iterator;
    using value_type = T;
    using const_iterator = Iterator;

    ListProxy(Source& source, Positions& proxy) : source(&source), proxy(&proxy) {}

    Source& Map() const { return *source; }
    Positions& RemapProxy() const { return *proxy; }

    int Count() const { return static_cast<int>(proxy->size()); }
    /// Fails for a position outside either list.
    const T& operator[](int index) const;
    Iterator begin() const { return {this, 0}; }
    Iterator end() const { return {this, Count()}; }

    bool Contains(const T& item) const { return IndexOf(item) >= 0; }
    /// Looks for the item's first place in the source.
    int IndexOf(const T& item) const;
    void CopyTo(std::span<T> array, int arrayIndex = 0) const;

    void Set(int index, const T& item) {
        auto& position = proxy->at(static_cast<std::size_t>(index));
        position = GetMapIndex(item, true);
    }
    void Add(const T& item) { proxy->push_back(GetMapIndex(item, true)); }
    void Insert(int index, const T& item);
    bool Remove(const T& item);
    void RemoveAt(int index);
    /// Leaves the source as it is.
    void Clear() { proxy->clear(); }

    /// The item's first place in the source. One that is not there is appended, or gives -1.
    int32_t GetMapIndex(const T& item, bool addIfNotExist) const;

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
    const int32_t place = proxy->at(static_cast<std::size_t>(index));
    if (place < 0 || place >= std::ranges::ssize(*source)) throw OutOfRange("position", place);
    return std::ranges::begin(*source)[place];
}

template <class Source, class Positions>
int ListProxy<Source, Positions>::IndexOf(const T& item) const {
    const int32_t place = GetMapIndex(item, false);
    const auto found = std::find(proxy->begin(), proxy->end(), place);
    return place < 0 || found == proxy->end() ? -1 : static_cast<int>(found - proxy->begin());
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
    const int32_t place = GetMapIndex(item, true);
    proxy->insert(proxy->begin() + index, place);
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
int32_t ListProxy<Source, Positions>::GetMapIndex(const T& item, bool addIfNotExist) const {
    const auto found = std::find_if(source->begin(), source->end(),
                                    [&](const T& element) { return IsSame(element, item); });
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
