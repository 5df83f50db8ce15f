#pragma once

#include <array>
#include <cstddef>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

#include "base/Fields.h"

/// What a header needs to say how its types read as JSON. Sources that work with JSON include
/// base/Json.h, which takes seconds to compile.
namespace ruvo {

using Json = nlohmann::json;

/// Where in a document the reader stands; the text is only made for a message. It refers to its
/// name and to the place above it, which have to outlast it.
class JsonPlace {
public:
    /// The top of the document called `source`.
    explicit JsonPlace(std::string_view source) : name(source) {}
    JsonPlace(const JsonPlace& parent, std::string_view member)
        : parent(&parent), name(member), isHandWritten(parent.isHandWritten) {}
    JsonPlace(const JsonPlace& parent, std::size_t index)
        : parent(&parent), index(index), isHandWritten(parent.isHandWritten) {}

    /// The top of a document that people write: unknown members are mistakes, and an object may be
    /// given as the list of its members, [1, 2] for {"x": 1, "y": 2}.
    static JsonPlace HandWritten(std::string_view source) {
        JsonPlace place(source);
        place.isHandWritten = true;
        return place;
    }
    bool IsHandWritten() const { return isHandWritten; }

    /// Fails with this place, what stands there and what was expected.
    [[noreturn]] void Expected(std::string_view expected, const Json& found) const;
    [[noreturn]] void Fail(std::string_view problem) const;
    std::string Text() const;

private:
    const JsonPlace* parent = nullptr;
    std::string_view name;
    std::size_t index = 0;
    bool isHandWritten = false;
};

/// The JSON form of types that have neither a field table nor a common form. A specialisation has
/// `static void Read(const Json&, T&, const JsonPlace&)` and `static Json Write(const T&)`.
template <class T>
struct JsonForm;

/// The names of an enumeration whose values count up from 0, for documents that people write:
/// `template <> inline constexpr std::array enumNames<Side> = {"left", "right"};`
template <class Enum>
inline constexpr std::array<const char*, 0> enumNames{};

/// Reads over `value`. Members that are missing keep what they hold. Unknown ones are ignored,
/// except in documents that people write.
template <class T>
void ReadJson(const Json& json, T& value, const JsonPlace& place);

/// `withSecrets` false leaves out the members that are marked secret.
template <class T>
Json WriteJson(const T& value, bool withSecrets = true);

}  // namespace ruvo
