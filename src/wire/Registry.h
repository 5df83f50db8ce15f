#pragma once

#include <string_view>
#include <typeindex>
#include <unordered_map>

namespace ruvo {

class PackReader;
class PackWriter;

/// A type's name and serialisation functions.
template <class T>
struct Formatter {
    std::string_view name;
    /// Writes a value. If `extraEntryCount` isn't 0, the value must be a record, and the caller
    /// must then write that many additional map entries.
    void (*serialize)(PackWriter& out, const T& value, std::size_t extraEntryCount);
    void (*deserialize)(PackReader& in, T& value);
};

using FormatterTable = std::unordered_map<std::type_index, const void*>;

/// The registry of formatters for all serialisable types.
namespace GeneratedResolver {

const void* Find(std::type_index type);
[[noreturn]] void ThrowNotRegistered(std::string_view name);

/// Returns the formatter for `T`, or null if `T` isn't registered.
template <class T>
const Formatter<T>* GetFormatter() {
    static const auto* const formatter = static_cast<const Formatter<T>*>(Find(typeid(T)));
    return formatter;
}

}  // namespace GeneratedResolver

}  // namespace ruvo
