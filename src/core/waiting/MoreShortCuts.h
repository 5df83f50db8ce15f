#pragma once

#include <concepts>
#include <memory>
#include <ranges>
#include <string_view>
#include <utility>
#include <vector>

#include "core/Arguments.h"
#include "core/ReadOnlyArray.h"
#include "host/objects/Node.h"

/// More helpers for lists, maps and components.
namespace ruvo::ShortCut {

/// Removes every element that equals `entry` and tells how many there were.
template <class T>
int RemoveAll(std::vector<T>& list, std::type_identity_t<T> entry) {
    return static_cast<int>(std::erase(list, entry));
}

/// The elements from `startIndex` up to, not including, `endIndex`. An end of 0 or less counts from
/// the end of the list.
template <class T>
std::vector<T> Slice(const std::vector<T>& source, int startIndex, int endIndex = 0) {
    const int count = static_cast<int>(source.size());
    if (endIndex <= 0) endIndex += count;
    if (endIndex < startIndex) throw OutOfRange("endIndex", endIndex);
    if (startIndex < 0 || startIndex >= count) {
        throw OutOfRange("startIndex", startIndex, "Start index is out of range.");
    }
    if (endIndex > count) throw OutOfRange("endIndex", endIndex, "End index is out of range.");
    return {source.begin() + startIndex, source.begin() + endIndex};
}

/// The size of a sequence that knows it, else -1.
template <std::ranges::range Sequence>
int GetCount(Sequence&& source) {
    if constexpr (std::ranges::sized_range<Sequence>) {
        return static_cast<int>(std::ranges::size(source));
    } else {
        return -1;
    }
}

namespace detail {

template <class T>
struct Construct {
    static T Make() { return T(); }
};
template <class T>
struct Construct<std::shared_ptr<T>> {
    static std::shared_ptr<T> Make() { return std::make_shared<T>(); }
};

template <class Map>
auto* FindValue(Map& map, const typename Map::key_type& key) {
    if constexpr (requires { map.Find(key); }) {
        return map.Find(key);
    } else {
        const auto found = map.find(key);
        return found == map.end() ? nullptr : &found->second;
    }
}

}  // namespace detail

/// A T made without arguments; behind a shared pointer stands a new object.
template <class T>
T GenericConstruct() {
    return detail::Construct<T>::Make();
}

/// The value of `key`, or a new one, which is stored unless the map is `const`.
template <class Map>
auto GetOrConstruct(Map& dictionary, const typename Map::key_type& key) ->
    typename Map::mapped_type& {
    if (auto* found = detail::FindValue(dictionary, key)) return *found;
    return dictionary[key] = GenericConstruct<typename Map::mapped_type>();
}
template <class Map>
auto GetOrConstruct(const Map& dictionary, const typename Map::key_type& key) ->
    typename Map::mapped_type {
    if (auto* found = detail::FindValue(dictionary, key)) return *found;
    return GenericConstruct<typename Map::mapped_type>();
}

/// The value of `key`, or `defaultValue`, which is stored unless the map is `const`.
template <class Map>
auto GetOrDefault(Map& dictionary, const typename Map::key_type& key,
                  typename Map::mapped_type defaultValue = {}) -> typename Map::mapped_type& {
    if (auto* found = detail::FindValue(dictionary, key)) return *found;
    return dictionary[key] = std::move(defaultValue);
}
template <class Map>
auto GetOrDefault(const Map& dictionary, const typename Map::key_type& key,
                  typename Map::mapped_type defaultValue = {}) -> typename Map::mapped_type {
    if (auto* found = detail::FindValue(dictionary, key)) return *found;
    return defaultValue;
}

/// The converted elements, in order.
template <std::ranges::input_range Sequence, class Converter>
auto ConvertArray(Sequence&& source, Converter converter) {
    std::vector<std::decay_t<decltype(converter(*std::ranges::begin(source)))>> converted;
    if constexpr (std::ranges::sized_range<Sequence>) converted.reserve(std::ranges::size(source));
    for (auto&& element : source) converted.push_back(converter(element));
    return converted;
}

/// A view of `source` that cannot change it. Of other lists than arrays a `const` reference serves.
template <class T>
ReadOnlyArray<T> AsReadOnly(const std::vector<T>& source) {
    return source;
}
template <class T>
void AsReadOnly(std::vector<T>&& temporary) = delete;

/// All components of the object at `path` below `tran` and of those below it.
template <class T>
std::vector<T*> GetComps(const host::Node& tran, std::string_view path) {
    const host::Node* node = tran.Find(path);
    return node ? node->GetAllBelow<T>() : std::vector<T*>();
}

/// The object's component, which is added when it has none. None for no object.
template <std::derived_from<host::Component> T>
T* GetOrAddComponent(const host::Ref<host::Node>& object) {
    return object ? &object->GetOrAdd<T>() : nullptr;
}

}  // namespace ruvo::ShortCut
