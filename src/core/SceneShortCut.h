#pragma once

#include <concepts>
#include <string_view>
#include <vector>

#include "host/objects/Node.h"

/// Helpers that find components.
namespace ruvo::ShortCut {

/// The component of the object at `childPath` below `tran`, or none.
template <class T>
T* GetComp(const host::Node& tran, std::string_view childPath) {
    const host::Node* node = tran.Find(childPath);
    return node ? node->Get<T>() : nullptr;
}

/// All components of the object at `path` below `tran` and of those below it.
template <class T>
std::vector<T*> GetComps(const host::Node& tran, std::string_view path) {
    const host::Node* node = tran.Find(path);
    return node ? node->GetAllBelow<T>() : std::vector<T*>();
}

/// The object's component, which is added when it has none. None for no object.
template <std::derived_from<host::Component> T>
T* GetOrAddComponent(const host::Ref<host::Node>& object) {
    return object ? &object->GetOrAdd<T>() : nullptr;
}

}  // namespace ruvo::ShortCut
