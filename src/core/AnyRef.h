#pragma once

#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>

namespace ruvo {

/// A nullable, non-owning reference to a value of any type. The value must outlive the reference.
class AnyRef {
public:
    AnyRef() = default;

    /// Creates a reference to `value`. The only string type accepted is `std::string`, so that
    /// every referenced string can be read with `As<std::string>`.
    template <class T>
        requires(std::is_same_v<T, std::string> || !std::is_convertible_v<T, std::string_view>)
    AnyRef(const T& value) : value(&value), type(&typeid(T)) {}

    /// Returns a pointer to the value, or null if the reference is empty or the value isn't a `T`.
    template <class T>
    const T* As() const {
        return type && *type == typeid(T) ? static_cast<const T*>(value) : nullptr;
    }

private:
    const void* value = nullptr;
    const std::type_info* type = nullptr;
};

}  // namespace ruvo
