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

/// Leads from the originals of a copied tree to their copies.
using CopyMap = std::unordered_map<const Object*, Object*>;

/// What the host knows about one class of components.
struct ComponentType {
    std::string name;
    std::unique_ptr<Component> (*create)();
    /// Whether a component is of this class or of one derived from it.
    bool (*matches)(const Component& component);
    /// Copies the members of the field table; references into the copied tree follow the map.
    void (*copyFields)(const Component& from, Component& to, const CopyMap& copies);
    /// The types that an object must carry before this one is added.
    std::vector<const ComponentType*> required;
    bool hasFrameHook;
    bool hasFixedFrameHook;
};

/// The type of T. A class names what it needs beside it as `using Requires = std::tuple<A, B>;`.
template <std::derived_from<Component> T>
const ComponentType& TypeOf();

}  // namespace ruvo::host

#include "host/objects/ComponentTypeDetail.h"
