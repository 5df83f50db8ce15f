#pragma once

#include <string_view>
#include <typeindex>
#include <unordered_map>

namespace ruvo {

class PackReader;
class PackWriter;

/// How one type travels.
template <class T>
struct Formatter {
    std::string_view name;
    /// Leaves room in the record's header for `moreKeys`, which the caller writes behind it.
    void (*serialize)(PackWriter& out, const T& value, std::size_t moreKeys);
    void (*deserialize)(PackReader& in, T& value);
};

using FormatterTable = std::unordered_map<std::type_index, const void*>;

/// Hands out the one formatter of every type that can travel.
namespace GeneratedResolver {

const void* Find(std::type_index type);
[[noreturn]] void FailNotRegistered(std::string_view name);

/// None for a type that is not registered.
template <class T>
const Formatter<T>* GetFormatter() {
    static const auto* const formatter = static_cast<const Formatter<T>*>(Find(typeid(T)));
    return formatter;
}

}  // namespace GeneratedResolver

}  // namespace ruvo
