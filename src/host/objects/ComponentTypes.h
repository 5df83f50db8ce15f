#pragma once

#include <string_view>
#include <unordered_map>

#include "base/Json.h"
#include "host/objects/ComponentType.h"
#include "host/objects/Node.h"

namespace ruvo::host {

/// Component classes by the names that templates use.
class ComponentTypes {
public:
    struct Entry {
        const ComponentType* type;
        /// Fills the members of the field table.
        void (*read)(const Json& json, Component& component, const JsonPlace& place);
        /// The template that the class is opened with, if it names one as `kTemplate`.
        std::string_view templateName;
    };

    template <std::derived_from<Component> T>
    void Register() {
        Add({&TypeOf<T>(),
             [](const Json& json, Component& component, const JsonPlace& place) {
                 if constexpr (HasFields<T>) {
                     ReadJson(json, static_cast<T&>(component), place);
                 } else if (!json.empty()) {
                     place.Fail("has no members");
                 }
             },
             TemplateNameOf<T>()});
    }
    template <std::derived_from<Component>... Types>
        requires(sizeof...(Types) > 1)
    void Register() {
        (Register<Types>(), ...);
    }
    const Entry* Find(std::string_view name) const;
    const std::unordered_map<std::string_view, Entry>& All() const { return types; }

private:
    template <class T>
    static constexpr std::string_view TemplateNameOf() {
        if constexpr (requires { T::kTemplate; }) return T::kTemplate;
        return {};
    }
    void Add(Entry entry);

    std::unordered_map<std::string_view, Entry> types;
};

namespace detail {
/// The object that a path in a template names, seen from the object whose members are being read.
Node& FindReference(const Json& json, const JsonPlace& place);
}  // namespace detail

}  // namespace ruvo::host

namespace ruvo {

/// A reference is written as the path of its target. The path is looked up below the object itself,
/// then below its parents, up to the template's root. One that begins with a slash begins there.
/// "/" is the root itself, and "." the object.
template <class T>
struct JsonForm<host::Ref<T>> {
    static void Read(const Json& json, host::Ref<T>& value, const JsonPlace& place) {
        host::Node& node = host::detail::FindReference(json, place);
        if constexpr (std::is_same_v<T, host::Node>) {
            value = &node;
        } else {
            value = node.Peek<T>();
            if (!value) {
                place.Fail("\"" + node.Name() + "\" has no " +
                           host::detail::ShortTypeName(typeid(T)));
            }
        }
    }
};

}  // namespace ruvo
