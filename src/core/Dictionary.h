#pragma once

#include <any>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>

#include "base/OrderedMap.h"

namespace ruvo {

/// A typed key for passing data between screens. Declare it in the class that reads the value:
///
///     static constexpr DataKey<int32_t> kTeamIdx{"kTeamIdx"};
template <class T>
struct DataKey {
    std::string_view name;
};

namespace detail {
template <class T>
struct NarrowingCheck {
    T value;
};

/// Satisfied if `Value` converts to `T` without narrowing. Any string type converts to
/// `std::string`.
template <class Value, class T>
concept ConvertibleWithoutNarrowing =
    (std::is_convertible_v<Value, T> && requires { NarrowingCheck<T>{std::declval<Value>()}; }) ||
    (std::is_same_v<T, std::string> && std::is_convertible_v<Value, std::string_view>);
}  // namespace detail

/// A dictionary for passing data between screens and scenes. Each value's type is checked against
/// its key at compile time:
///
///     OpenScreen(Def::TeamEditLayer, {{TeamEditUILayer::kTeamIdx, 2}});
///     currentTeam = data.Get(kTeamIdx).value_or(currentTeam);
class Dictionary {
public:
    class Entry {
    public:
        template <class T, detail::ConvertibleWithoutNarrowing<T> Value>
        Entry(DataKey<T> key, Value&& value)
            : key(key.name), value(T(std::forward<Value>(value))) {}

    private:
        friend class Dictionary;
        std::string_view key;
        std::any value;
    };

    Dictionary() = default;
    Dictionary(std::initializer_list<Entry> data) {
        for (const Entry& entry : data) entries.Set(std::string(entry.key), entry.value);
    }

    template <class T, detail::ConvertibleWithoutNarrowing<T> Value>
    void Set(DataKey<T> key, Value&& value) {
        entries.Set(std::string(key.name), T(std::forward<Value>(value)));
    }
    /// Returns the value for `key`, or `std::nullopt` if the value is missing or has a different
    /// type. Logs an error if the type differs.
    template <class T>
    std::optional<T> Get(DataKey<T> key) const {
        const std::any* const entry = entries.Find(key.name);
        const T* const value = std::any_cast<T>(entry);
        if (entry && !value) LogTypeMismatch(key.name, typeid(T), entry->type());
        return value ? std::optional(*value) : std::nullopt;
    }
    template <class T>
    bool Contains(DataKey<T> key) const {
        return entries.Contains(key.name);
    }

private:
    static void LogTypeMismatch(std::string_view key, const std::type_info& expected,
                                const std::type_info& actual);

    OrderedMap<std::string, std::any> entries;
};

}  // namespace ruvo
