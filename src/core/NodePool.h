#pragma once

#include <deque>

#include "host/objects/Node.h"

namespace ruvo {

/// An object pool for nodes or components. Pooled nodes are inactive.
template <class T>
class NodePool {
public:
    /// Takes the oldest object out of the pool and activates it. Returns null if the pool is empty.
    T* Take() {
        T* const spare = Next();
        if (spare) NodeOf(*spare).SetActive(true);
        return spare;
    }
    /// Like `Take()`, but clones `original` if the pool is empty. The object becomes a child of
    /// `parent`.
    T& Take(const T& original, host::Node& parent) {
        T* const spare = Next();
        T& taken = spare ? *spare : host::Clone(original, &parent);
        NodeOf(taken).SetParent(&parent);
        NodeOf(taken).SetActive(true);
        return taken;
    }
    void Put(T& object) {
        NodeOf(object).SetActive(false);
        pooled.emplace_back(&object);
    }

private:
    /// Removes and returns the oldest object, or null if the pool is empty. Skips objects that were
    /// destroyed with their scene.
    T* Next() {
        T* next = nullptr;
        while (!next && !pooled.empty()) {
            next = pooled.front().Get();
            pooled.pop_front();
        }
        return next;
    }
    static host::Node& NodeOf(host::Node& node) { return node; }
    static host::Node& NodeOf(const host::Component& component) { return component.GetNode(); }

    std::deque<host::Ref<T>> pooled;
};

}  // namespace ruvo
