#pragma once

#include <deque>

#include "host/objects/Node.h"

namespace ruvo {

/// Scene objects, or components on them, that nobody needs at the moment. They are hidden, and
/// shown again before new ones are made.
template <class T>
class Spares {
public:
    /// The one that has rested longest, or none.
    T* Take() {
        T* const spare = Next();
        if (spare) NodeOf(*spare).SetActive(true);
        return spare;
    }
    /// The same below `parent`, or else a copy of the original.
    T& Take(const T& original, host::Node& parent) {
        T* const spare = Next();
        T& taken = spare ? *spare : host::Clone(original, &parent);
        NodeOf(taken).SetParent(&parent);
        NodeOf(taken).SetActive(true);
        return taken;
    }
    void Put(T& object) {
        NodeOf(object).SetActive(false);
        resting.emplace_back(&object);
    }

private:
    /// Some may have gone with their scene.
    T* Next() {
        T* next = nullptr;
        while (!next && !resting.empty()) {
            next = resting.front().Get();
            resting.pop_front();
        }
        return next;
    }
    static host::Node& NodeOf(host::Node& node) { return node; }
    static host::Node& NodeOf(const host::Component& component) { return component.GetNode(); }

    std::deque<host::Ref<T>> resting;
};

}  // namespace ruvo
