#pragma once

#include <deque>

#include "host/objects/Node.h"

namespace ruvo {

/// An object pool for nodes or components. Pooled nodes are inactive.
template <class T>
class NodePool {
public:
    /// Activates and returns the oldest pooled object. Returns null if the pool is empty.
    T* Acquire() {
        T* const object = Next();
        if (object) NodeOf(*object).SetActive(true);
        return object;
    }
    /// Takes an object from the pool, or clones `original` if the pool is empty. Activates the
    /// object and makes it a child of `parent`.
    T& Acquire(const T& original, host::Node& parent) {
        T* const pooledObject = Next();
        T& object = pooledObject ? *pooledObject : host::Clone(original, &parent);
        NodeOf(object).SetParent(&parent);
        NodeOf(object).SetActive(true);
        return object;
    }
    void Release(T& object) {
        NodeOf(object).SetActive(false);
        pooledObjects.emplace_back(&object);
    }

private:
    /// Removes and returns the oldest object that hasn't been destroyed. Returns null if there is
    /// none.
    T* Next() {
        T* next = nullptr;
        while (!next && !pooledObjects.empty()) {
            next = pooledObjects.front().Get();
            pooledObjects.pop_front();
        }
        return next;
    }
    static host::Node& NodeOf(host::Node& node) { return node; }
    static host::Node& NodeOf(const host::Component& component) { return component.GetNode(); }

    std::deque<host::Ref<T>> pooledObjects;
};

}  // namespace ruvo
