#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <tuple>
#include <typeinfo>
#include <unordered_map>
#include <vector>

#include "base/Fields.h"
#include "host/objects/Object.h"

namespace ruvo::host {

class Component;

/// Maps each object in the original hierarchy to its copy.
using CopyMap = std::unordered_map<const Object*, Object*>;

/// Runtime type information for a component class.
struct ComponentType {
    std::string name;
    std::unique_ptr<Component> (*create)();
    /// Returns true if the component is an instance of this class or a derived class.
    bool (*isInstance)(const Component& component);
    /// Copies a component's fields. References within the copied hierarchy are redirected to the
    /// copies.
    void (*copyFields)(const Component& from, Component& to, const CopyMap& copies);
    /// The component types that this one requires. Missing components are added automatically.
    std::vector<const ComponentType*> requiredTypes;
    bool hasFrameHook;
    bool hasFixedFrameHook;
};

/// Returns the runtime type information for T.
///
/// Component classes declare their dependencies with `using Requires = std::tuple<A, B>;`.
template <std::derived_from<Component> T>
const ComponentType& TypeOf();

}  // namespace ruvo::host

#include "host/objects/ComponentTypeDetail.h"
