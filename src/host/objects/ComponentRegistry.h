#pragma once

#include <string_view>
#include <unordered_map>

#include "base/Json.h"
#include "host/objects/ComponentType.h"
#include "host/objects/Node.h"

namespace ruvo::host {

/// A registry of component classes that templates can refer to by name.
class ComponentRegistry {
public:
    struct Entry {
        const ComponentType* type;
        /// Reads a component's fields from JSON.
        void (*readFields)(const Json& json, Component& component, const JsonPath& jsonPath);
        /// The name of the component's own template (`T::kTemplate`), or empty if none.
        std::string_view templateName;
    };

    template <std::derived_from<Component> T>
    void Register() {
        Add({&TypeOf<T>(),
             [](const Json& json, Component& component, const JsonPath& jsonPath) {
                 if constexpr (HasFields<T>) {
                     ReadJson(json, static_cast<T&>(component), jsonPath);
                 } else if (!json.empty()) {
                     jsonPath.ThrowError("this component has no members");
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
    const std::unordered_map<std::string_view, Entry>& Entries() const { return entries; }

private:
    template <class T>
    static constexpr std::string_view TemplateNameOf() {
        if constexpr (requires { T::kTemplate; }) return T::kTemplate;
        return {};
    }
    void Add(Entry entry);

    std::unordered_map<std::string_view, Entry> entries;
};

namespace detail {
/// Resolves a path to an object in a template, starting from the object whose members are being
/// read (see `JsonSerializer<Ref<T>>`). Throws if there is no object at this path.
Node& ResolveReference(const Json& json, const JsonPath& jsonPath);
}  // namespace detail

}  // namespace ruvo::host

namespace ruvo {

/// Deserialises a reference to an object or component from its path.
///
/// A relative path is looked up below the object that contains the reference, then below each of
/// its ancestors. A path that starts with a slash is relative to the template's root. "/" refers to
/// the root itself, and "." to the object that contains the reference.
template <class T>
struct JsonSerializer<host::Ref<T>> {
    static void Read(const Json& json, host::Ref<T>& value, const JsonPath& jsonPath) {
        host::Node& node = host::detail::ResolveReference(json, jsonPath);
        if constexpr (std::is_same_v<T, host::Node>) {
            value = &node;
        } else {
            value = node.Peek<T>();
            if (!value) {
                jsonPath.ThrowError("\"" + node.Name() + "\" has no " +
                                    host::detail::ShortTypeName(typeid(T)));
            }
        }
    }
};

}  // namespace ruvo
