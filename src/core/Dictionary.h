#pragma once

#include <any>
#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>

#include "base/OrderedMap.h"

namespace ruvo {

/// A name under which screens hand data to each other, and the type of what stands there. It
/// belongs to the class that reads it:
///
///     static constexpr DataKey<int32_t> kTeamIdx{"kTeamIdx"};
template <class T>
struct DataKey {
    std::string_view name;
};

namespace detail {
template <class T>
struct Only {
    T value;
};

/// Whether a T can be made of the value and loses nothing of it.
template <class Value, class T>
concept Becomes = (std::is_convertible_v<Value, T> &&
                   requires { Only<T>{std::declval<Value>()}; }) ||
                  (std::is_same_v<T, std::string> &&
                   std::is_convertible_v<Value, std::string_view>);
}  // namespace detail

/// The data that screens and scenes hand to each other. A value whose type isn't that of its key
/// doesn't compile:
///
///     OpenScreen(Def::TeamEditLayer, {{TeamEditUILayer::kTeamIdx, 2}});
///     currentTeam = data.Get(kTeamIdx).value_or(currentTeam);
class Dictionary {
public:
    // Keys that are mere texts are on their way out.
    class Value {
    public:
        template <class T>
        requires(!std::is_same_v<std::decay_t<T>, Value>) Value(T&& value)
            : held(Kept(std::forward<T>(value))) {}

    private:
        friend class Dictionary;
        std::any held;
    };

    class Entry {
    public:
        template <class T, detail::Becomes<T> V>
        Entry(DataKey<T> key, V&& value) : key(key.name), value(T(std::forward<V>(value))) {}
        Entry(std::string_view key, Value value) : key(key), value(std::move(value)) {}

    private:
        friend class Dictionary;
        std::string_view key;
        Value value;
    };

    Dictionary() = default;
    Dictionary(std::initializer_list<Entry> entries) {
        for (const Entry& entry : entries) Set(entry.key, entry.value);
    }

    template <class T, detail::Becomes<T> V>
    void Set(DataKey<T> key, V&& value) {
        Set(key.name, Value(T(std::forward<V>(value))));
    }
    /// The value, or none when the key is absent.
    template <class T>
    std::optional<T> Get(DataKey<T> key) const {
        return Get<T>(key.name);
    }
    template <class T>
    bool Contains(DataKey<T> key) const {
        return Contains(key.name);
    }

    void Set(std::string_view key, Value value) {
        entries.Set(std::string(key), std::move(value.held));
    }
    /// The value, or none when the key is absent. One of another type is logged, and none as well.
    template <class T>
    std::optional<T> Get(std::string_view key) const;
    bool Contains(std::string_view key) const { return entries.Contains(key); }
    /// Whether there is a value of this type, for a key that may hold one of several.
    template <class T>
    bool Holds(std::string_view key) const {
        return std::any_cast<Stored<T>>(entries.Find(key)) != nullptr;
    }
    bool Remove(std::string_view key) { return entries.Remove(key); }

private:
    template <class T>
    using Stored = std::conditional_t<std::is_enum_v<T>, int32_t, T>;

    template <class T>
    static auto Kept(T&& value) {
        using Plain = std::decay_t<T>;
        if constexpr (std::is_enum_v<Plain>) {
            return static_cast<int32_t>(value);
        } else if constexpr (std::is_convertible_v<Plain, std::string_view>) {
            return std::string(std::forward<T>(value));
        } else {
            return Plain(std::forward<T>(value));
        }
    }

    static void TellOtherType(std::string_view key, const std::type_info& wanted,
                              const std::type_info& held);

    OrderedMap<std::string, std::any> entries;
};

template <class T>
std::optional<T> Dictionary::Get(std::string_view key) const {
    const std::any* const held = entries.Find(key);
    const auto* value = std::any_cast<Stored<T>>(held);
    if (held && !value) TellOtherType(key, typeid(Stored<T>), held->type());
    return value ? std::optional<T>(static_cast<T>(*value)) : std::nullopt;
}

}  // namespace ruvo
