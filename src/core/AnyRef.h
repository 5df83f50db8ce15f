#pragma once

#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>

namespace ruvo {

/// Refers to a value of any type, or to none, without copying it. It lasts as long as the value.
class AnyRef {
public:
    AnyRef() = default;

    /// Texts are referred to as `std::string` only, so that readers need not guess.
    template <class T>
        requires(std::is_same_v<T, std::string> || !std::is_convertible_v<T, std::string_view>)
    AnyRef(const T& value) : value(&value), type(&typeid(T)) {}

    /// The value, or null when there is none or it has another type.
    template <class T>
    const T* As() const {
        return type && *type == typeid(T) ? static_cast<const T*>(value) : nullptr;
    }

private:
    const void* value = nullptr;
    const std::type_info* type = nullptr;
};

}  // namespace ruvo
