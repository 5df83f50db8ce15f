#pragma once

#include <any>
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

/// The data that screens and scenes hand to each other: values of any type by name.
///
/// Texts are kept as `std::string` and enumerations as `int32_t`, so that both sides may name them
/// either way.
class Dictionary {
public:
    class Value {
    public:
        template <class T>
            requires(!std::is_same_v<std::decay_t<T>, Value>)
        Value(T&& value) : held(Kept(std::forward<T>(value))) {}

    private:
        friend class Dictionary;
        std::any held;
    };

    Dictionary() = default;
    Dictionary(std::initializer_list<std::pair<std::string_view, Value>> entries) {
        for (const auto& [key, value] : entries) Set(key, value);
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
