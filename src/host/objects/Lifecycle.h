#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "host/objects/Object.h"

namespace ruvo::host {

class Component;
class Node;

/// Calls the lifecycle hooks of all running components and frees the memory of destroyed objects.
class Lifecycle {
public:
    void RunStartHooks();
    void RunFrameHooks();
    void RunFixedFrameHooks();
    /// Destroys the objects passed to `DestroyLater`, then frees the memory of all destroyed
    /// objects.
    void DestroyPendingObjects();

    /// Registers a new component. Frame hooks are called in the order of registration.
    void Register(Component& component);
    void SetRunning(Component& component, bool running);
    void Dismiss(Component& component);

    void DestroyLater(Node& node);
    void DestroyLater(Component& component);
    /// Takes ownership of a destroyed object and frees it at the end of the frame.
    void FreeLater(std::unique_ptr<Object> object);

private:
    /// The components that override a given hook. `runningMembers` has the same indices as
    /// `members`, with null in place of components that aren't running.
    struct HookList {
        std::vector<Component*> runningMembers;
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
    std::vector<Ref<Component>> pendingStarts;
    std::vector<Ref<Node>> nodesToDestroy;
    std::vector<Ref<Component>> componentsToDestroy;
    std::vector<std::unique_ptr<Object>> destroyedObjects;
};

}  // namespace ruvo::host
