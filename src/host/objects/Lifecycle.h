#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "host/objects/Object.h"

namespace ruvo::host {

class Component;
class Node;

/// Calls the hooks of all running components, and buries what was destroyed.
class Lifecycle {
public:
    void RunStartHooks();
    void RunFrameHooks();
    void RunFixedFrameHooks();
    /// Ends what was marked for destruction during the frame.
    void DestroyMarked();

    /// Components take their place in the order of their creation.
    void Admit(Component& component);
    void SetRunning(Component& component, bool running);
    void Dismiss(Component& component);

    void DestroyLater(Node& node);
    void DestroyLater(Component& component);
    /// Keeps the memory of a destroyed object until the frame ends.
    void Bury(std::unique_ptr<Object> object);

private:
    /// The components with one kind of hook. Those at rest leave a gap in `running`.
    struct HookList {
        std::vector<Component*> running;
        std::vector<Component*> members;
        std::size_t gone = 0;
    };
    template <auto Slot>
    static void Join(HookList& list, Component& component);
    template <auto Slot>
    static void Leave(HookList& list, Component& component);
    template <auto Slot, auto Hook>
    static void Run(HookList& list);

    HookList frame;
    HookList fixed;
    std::vector<Ref<Component>> toStart;
    std::vector<Ref<Node>> markedNodes;
    std::vector<Ref<Component>> markedComponents;
    std::vector<std::unique_ptr<Object>> buried;
};

}  // namespace ruvo::host
