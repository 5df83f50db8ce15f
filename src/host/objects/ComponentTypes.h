#pragma once

#include <string_view>
#include <unordered_map>

#include "base/Json.h"
#include "host/objects/ComponentType.h"
#include "host/objects/Node.h"

namespace ruvo::host {

/// The registry of component classes. Templates refer to them by class name.
class ComponentTypes {
public:
    struct Entry {
        const ComponentType* type;
        /// Reads a component's fields.
        void (*read)(const Json& json, Component& component, const JsonPath& place);
        /// The component's own template, from `T::kTemplate`. Empty if it has none.
        std::string_view templateName;
    };

    template <std::derived_from<Component> T>
    void Register() {
        Add({&TypeOf<T>(),
             [](const Json& json, Component& component, const JsonPath& jsonPath) {
                 if constexpr (HasFields<T>) {
                     ReadJson(json, static_cast<T&>(component), jsonPath);
                 } else if (!json.empty()) {
                     jsonPath.Fail("this component has no members");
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
/// Resolves an object path in a template, relative to the object whose members are being read.
/// Throws if the object doesn't exist.
Node& FindReference(const Json& json, const JsonPath& jsonPath);
}  // namespace detail

}  // namespace ruvo::host

namespace ruvo {

/// Resolves a reference from the path of its target.
///
/// The path is searched below the object that contains the reference, then below each of its
/// ancestors. A path that starts with a slash is relative to the template's root. "/" is the root
/// itself, and "." the object that contains the reference.
template <class T>
struct JsonSerializer<host::Ref<T>> {
    static void Read(const Json& json, host::Ref<T>& value, const JsonPath& jsonPath) {
        host::Node& node = host::detail::FindReference(json, jsonPath);
        if constexpr (std::is_same_v<T, host::Node>) {
            value = &node;
        } else {
            value = node.Peek<T>();
            if (!value) {
                jsonPath.Fail("\"" + node.Name() + "\" has no " +
                              host::detail::ShortTypeName(typeid(T)));
            }
        }
    }
};

}  // namespace ruvo
