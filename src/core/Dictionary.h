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
concept Becomes =
    (std::is_convertible_v<Value, T> && requires { Only<T>{std::declval<Value>()}; }) ||
    (std::is_same_v<T, std::string> && std::is_convertible_v<Value, std::string_view>);
}  // namespace detail

/// The data that screens and scenes hand to each other. A value whose type isn't that of its key
/// doesn't compile:
///
///     OpenScreen(Def::TeamEditLayer, {{TeamEditUILayer::kTeamIdx, 2}});
///     currentTeam = data.Get(kTeamIdx).value_or(currentTeam);
class Dictionary {
public:
    class Entry {
    public:
        template <class T, detail::Becomes<T> Value>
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

    template <class T, detail::Becomes<T> Value>
    void Set(DataKey<T> key, Value&& value) {
        entries.Set(std::string(key.name), T(std::forward<Value>(value)));
    }
    /// The value, or none when the key is absent. One that another screen has put under the same
    /// name is logged, and none as well.
    template <class T>
    std::optional<T> Get(DataKey<T> key) const {
        const std::any* const held = entries.Find(key.name);
        const T* const value = std::any_cast<T>(held);
        if (held && !value) TellOtherType(key.name, typeid(T), held->type());
        return value ? std::optional(*value) : std::nullopt;
    }
    template <class T>
    bool Contains(DataKey<T> key) const {
        return entries.Contains(key.name);
    }

private:
    static void TellOtherType(std::string_view key, const std::type_info& wanted,
                              const std::type_info& held);

    OrderedMap<std::string, std::any> entries;
};

}  // namespace ruvo
