#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "host/objects/Object.h"

namespace ruvo::host {

class Component;
class Node;

/// Calls the hooks of all running components, and frees destroyed objects.
class Lifecycle {
public:
    void RunStartHooks();
    void RunFrameHooks();
    void RunFixedFrameHooks();
    /// Destroys the objects that were passed to `DestroyLater`, and frees the memory of all
    /// destroyed objects.
    void DestroyMarked();

    /// Registers a new component. Hooks are called in the order of registration.
    void Register(Component& component);
    void SetRunning(Component& component, bool running);
    void Dismiss(Component& component);

    void DestroyLater(Node& node);
    void DestroyLater(Component& component);
    /// Takes ownership of a destroyed object, and frees it at the end of the frame.
    void FreeLater(std::unique_ptr<Object> object);

private:
    /// The components that override a certain hook. `running` is parallel to `members`, with null
    /// for components that aren't running.
    struct HookList {
        std::vector<Component*> running;
        std::vector<Component*> members;
        std::size_t removedCount = 0;
    };
    template <auto Slot>
    static void AddToList(HookList& list, Component& component);
    template <auto Slot>
    static void RemoveFromList(HookList& list, Component& component);
    template <auto Slot, auto Hook>
    static void Run(HookList& list);

    HookList frameHooks;
    HookList fixedFrameHooks;
    std::vector<Ref<Component>> toStart;
    std::vector<Ref<Node>> markedNodes;
    std::vector<Ref<Component>> markedComponents;
    std::vector<std::unique_ptr<Object>> toFree;
};

}  // namespace ruvo::host
