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

/// Additional helper functions for lists, maps and components.
namespace ruvo::ShortCut {

/// Removes all elements equal to `entry`. Returns the number of elements removed.
template <class T>
int RemoveAll(std::vector<T>& list, std::type_identity_t<T> entry) {
    return static_cast<int>(std::erase(list, entry));
}

/// Returns the elements from `startIndex` up to, but not including, `endIndex`. An `endIndex` of 0
/// or less counts from the end of the list.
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

/// Returns the number of elements, or -1 if the range isn't sized.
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

/// Default-constructs a `T`. For `std::shared_ptr`, creates a new object instead of returning null.
template <class T>
T GenericConstruct() {
    return detail::Construct<T>::Make();
}

/// Returns the value for `key`, or a newly constructed value if the key is missing. Adds the new
/// value to the map unless the map is `const`.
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

/// Returns the value for `key`, or `defaultValue` if the key is missing. Adds `defaultValue` to the
/// map unless the map is `const`.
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

/// Applies `converter` to each element and returns the results.
template <std::ranges::input_range Sequence, class Converter>
auto ConvertArray(Sequence&& source, Converter converter) {
    std::vector<std::decay_t<decltype(converter(*std::ranges::begin(source)))>> results;
    if constexpr (std::ranges::sized_range<Sequence>) results.reserve(std::ranges::size(source));
    for (auto&& element : source) results.push_back(converter(element));
    return results;
}

/// Returns a read-only view of `source`.
template <class T>
ReadOnlyArray<T> AsReadOnly(const std::vector<T>& source) {
    return source;
}
template <class T>
void AsReadOnly(std::vector<T>&& temporary) = delete;

/// Returns all `T` components of the node at `path` and its descendants. `path` is relative to
/// `tran`.
template <class T>
std::vector<T*> GetComps(const host::Node& tran, std::string_view path) {
    const host::Node* node = tran.Find(path);
    return node ? node->GetAllInChildren<T>() : std::vector<T*>();
}

/// Returns the node's `T` component, adding one if necessary. Returns null if `object` is null.
template <std::derived_from<host::Component> T>
T* GetOrAddComponent(const host::Ref<host::Node>& object) {
    return object ? &object->GetOrAdd<T>() : nullptr;
}

}  // namespace ruvo::ShortCut
