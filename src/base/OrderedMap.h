#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

namespace ruvo {

/// Lets maps with text keys be searched with any kind of text, without making a string.
struct TextHash {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const {
        return std::hash<std::string_view>{}(text);
    }
};

/// A map that is walked in the order in which its keys were first added.
///
/// Looking up takes constant time, removing takes time in proportion to the size. A value keeps its
/// place when it is replaced. References last until the next insertion or removal.
template <class Key, class Value>
class OrderedMap {
    using Hash = std::conditional_t<std::is_same_v<Key, std::string>, TextHash, std::hash<Key>>;

public:
    using key_type = Key;
    using mapped_type = Value;
    using value_type = std::pair<Key, Value>;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<value_type> entries) {
        for (const auto& [key, value] : entries) Set(key, value);
    }

    template <class K>
    Value* Find(const K& key) {
        auto found = places.find(key);
        return found == places.end() ? nullptr : &entries[found->second].second;
    }
    template <class K>
    const Value* Find(const K& key) const {
        return const_cast<OrderedMap*>(this)->Find(key);
    }
    template <class K>
    bool Contains(const K& key) const {
        return places.find(key) != places.end();
    }

    /// The value of `key`; a fresh one is added when there is none.
    Value& operator[](const Key& key) {
        auto [place, isNew] = places.try_emplace(key, entries.size());
        if (isNew) entries.emplace_back(key, Value{});
        return entries[place->second].second;
    }

    void Set(const Key& key, Value value) { (*this)[key] = std::move(value); }

    /// Adds the value only when the key is new, and tells whether it was.
    bool Add(const Key& key, Value value) {
        if (Contains(key)) return false;
        places.emplace(key, entries.size());
        entries.emplace_back(key, std::move(value));
        return true;
    }

    template <class K>
    bool Remove(const K& key) {
        auto found = places.find(key);
        if (found == places.end()) return false;
        const std::size_t place = found->second;
        places.erase(found);
        entries.erase(entries.begin() + static_cast<std::ptrdiff_t>(place));
        for (auto& [other, otherPlace] : places) otherPlace -= otherPlace > place ? 1 : 0;
        return true;
    }

    void Clear() {
        entries.clear();
        places.clear();
    }

    std::size_t Count() const { return entries.size(); }
    bool IsEmpty() const { return entries.empty(); }

    auto begin() { return entries.begin(); }
    auto end() { return entries.end(); }
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }

private:
    std::vector<value_type> entries;
    std::unordered_map<Key, std::size_t, Hash, std::equal_to<>> places;
};

}  // namespace ruvo
