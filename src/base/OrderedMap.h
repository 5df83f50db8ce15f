#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

namespace ruvo {

/// A transparent string hash. Supports lookups with any string type without creating a
/// `std::string`.
struct StringHash {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const {
        return std::hash<std::string_view>{}(text);
    }
};

/// A hash map that preserves insertion order.
///
/// Lookup is O(1), removal is O(n). Replacing a value keeps its position. Insertion and removal
/// invalidate references.
template <class Key, class Value>
class OrderedMap {
    using Hash = std::conditional_t<std::is_same_v<Key, std::string>, StringHash, std::hash<Key>>;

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
        auto found = indices.find(key);
        return found == indices.end() ? nullptr : &entries[found->second].second;
    }
    template <class K>
    const Value* Find(const K& key) const {
        return const_cast<OrderedMap*>(this)->Find(key);
    }
    template <class K>
    bool Contains(const K& key) const {
        return indices.find(key) != indices.end();
    }

    /// Returns the value for a key, inserting a default-constructed value if the key is missing.
    Value& operator[](const Key& key) {
        auto [iterator, isNew] = indices.try_emplace(key, entries.size());
        if (isNew) entries.emplace_back(key, Value{});
        return entries[iterator->second].second;
    }

    void Set(const Key& key, Value value) { (*this)[key] = std::move(value); }

    /// Inserts a value. If the key already exists, keeps its current value and returns false.
    bool Add(const Key& key, Value value) {
        if (Contains(key)) return false;
        indices.emplace(key, entries.size());
        entries.emplace_back(key, std::move(value));
        return true;
    }

    template <class K>
    bool Remove(const K& key) {
        auto found = indices.find(key);
        if (found == indices.end()) return false;
        const std::size_t index = found->second;
        indices.erase(found);
        entries.erase(entries.begin() + static_cast<std::ptrdiff_t>(index));
        for (auto& [other, otherIndex] : indices) otherIndex -= otherIndex > index ? 1 : 0;
        return true;
    }

    void Clear() {
        entries.clear();
        indices.clear();
    }

    std::size_t Count() const { return entries.size(); }
    bool IsEmpty() const { return entries.empty(); }

    auto begin() { return entries.begin(); }
    auto end() { return entries.end(); }
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }

private:
    std::vector<value_type> entries;
    std::unordered_map<Key, std::size_t, Hash, std::equal_to<>> indices;
};

}  // namespace ruvo
