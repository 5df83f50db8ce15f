#pragma once

#include <concepts>
#include <memory>

#include "host/objects/Object.h"

namespace ruvo::host {

/// Data that is loaded as a whole and prepares itself before anyone reads it.
class DataObject : public Object {
public:
    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnDestroyed() {}
};

/// Makes a T, lets `fill` put the stored data into it, and runs its creation and enable hooks.
template <std::derived_from<DataObject> T, std::invocable<T&> Fill>
std::shared_ptr<T> CreateDataObject(Fill&& fill) {
    auto made = std::make_unique<T>();
    fill(*made);
    made->OnCreated();
    made->OnEnabled();
    return std::shared_ptr<T>(made.release(), [](T* object) {
        object->OnDestroyed();
        delete object;
    });
}

}  // namespace ruvo::host
