#pragma once

#include <array>
#include <cstddef>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

#include "base/Fields.h"

/// Forward declarations for headers that define serialisable types. Headers should avoid including
/// base/Json.h, because it is slow to compile.
namespace ruvo {

using Json = nlohmann::json;

/// The path to a value in a JSON document, for error messages. Stores references to the name and
/// the parent path, which must outlive it.
class JsonPath {
public:
    /// Creates the root path. `source` names the document in error messages.
    explicit JsonPath(std::string_view source) : name(source) {}
    JsonPath(const JsonPath& parent, std::string_view member)
        : parent(&parent), name(member), isHandWritten(parent.isHandWritten) {}
    JsonPath(const JsonPath& parent, std::size_t index)
        : parent(&parent), index(index), isHandWritten(parent.isHandWritten) {}

    /// Creates the root path of a hand-written document. In such documents, unknown members are
    /// errors, and objects can be written as arrays: [1, 2] for {"x": 1, "y": 2}.
    static JsonPath HandWritten(std::string_view source) {
        JsonPath path(source);
        path.isHandWritten = true;
        return path;
    }
    bool IsHandWritten() const { return isHandWritten; }

    /// Throws `MalformedDataError` with this path and the expected and actual values.
    [[noreturn]] void ThrowMismatch(std::string_view expected, const Json& actual) const;
    [[noreturn]] void ThrowError(std::string_view message) const;
    std::string Text() const;

private:
    const JsonPath* parent = nullptr;
    std::string_view name;
    std::size_t index = 0;
    bool isHandWritten = false;
};

/// A customisation point that overrides field tables and built-in support. Specialisations define
/// `static void Read(const Json&, T&, const JsonPath&)` and, if T is also written, `static Json
/// Write(const T&)`.
template <class T>
struct JsonSerializer;

/// The names that `ReadJson` expects for an enumeration's values, indexed by value. Without a
/// specialisation, it expects integers. `WriteJson` always writes integers. Example:
/// `template <> inline constexpr std::array enumNames<Side> = {"left", "right"};`
template <class Enum>
inline constexpr std::array<const char*, 0> enumNames{};

/// Deserialises `json` into `value`. Members that are missing from the JSON keep their current
/// values. Unknown members are ignored, except in `JsonPath::HandWritten` documents, where they are
/// errors. Throws `MalformedDataError` if the JSON doesn't match T.
template <class T>
void ReadJson(const Json& json, T& value, const JsonPath& jsonPath);

/// Converts a value to JSON. Omits secret fields if `includeSecrets` is false.
template <class T>
Json WriteJson(const T& value, bool includeSecrets = true);

}  // namespace ruvo
