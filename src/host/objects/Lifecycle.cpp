#include "host/objects/Lifecycle.h"

#include <utility>

#include "base/Log.h"
#include "host/objects/Node.h"

namespace ruvo::host {

template <auto Slot>
void Lifecycle::AddToList(HookList& list, Component& component) {
    component.*Slot = static_cast<uint32_t>(list.members.size());
    list.members.push_back(&component);
    list.running.push_back(nullptr);
}

template <auto Slot>
void Lifecycle::RemoveFromList(HookList& list, Component& component) {
    list.running[component.*Slot] = nullptr;
    list.members[component.*Slot] = nullptr;
    ++list.removedCount;
}

template <auto Slot, auto Hook>
void Lifecycle::Run(HookList& list) {
    if (list.removedCount > list.members.size() / 2) {
        std::size_t kept = 0;
        for (std::size_t i = 0; i < list.members.size(); ++i) {
            if (!list.members[i]) continue;
            list.members[i]->*Slot = static_cast<uint32_t>(kept);
            list.members[kept] = list.members[i];
            list.running[kept++] = list.running[i];
        }
        list.members.resize(kept);
        list.running.resize(kept);
        list.removedCount = 0;
    }
    // Components added during the loop are skipped until the next run.
    const std::size_t count = list.running.size();
    std::size_t i = 0;
    while (i < count) {
        try {
            for (; i < count; ++i) {
                if (Component* component = list.running[i]) (component->*Hook)();
            }
        } catch (...) {
            const Component* failed = list.members[i++];
            Log::CurrentException(failed ? failed->Type().name + " failed on \"" +
                                               failed->GetNode().Name() + "\""
                                         : "A component failed");
        }
    }
}

void Lifecycle::RunStartHooks() {
    for (std::size_t i = 0; i < toStart.size(); ++i) {
        if (Component* component = toStart[i].Get()) component->RunStartHook();
    }
    toStart.clear();
}

void Lifecycle::RunFrameHooks() {
    Run<&Component::frameSlot, &Component::OnFrame>(frameHooks);
}

void Lifecycle::RunFixedFrameHooks() {
    Run<&Component::fixedSlot, &Component::OnFixedFrame>(fixedFrameHooks);
}

void Lifecycle::Register(Component& component) {
    if (component.Type().hasFrameHook) AddToList<&Component::frameSlot>(frameHooks, component);
    if (component.Type().hasFixedFrameHook)
        AddToList<&Component::fixedSlot>(fixedFrameHooks, component);
}

void Lifecycle::SetRunning(Component& component, bool running) {
    if (running && !component.started) {
        toStart.emplace_back(&component);
        return;
    }
    Component* const place = running ? &component : nullptr;
    if (component.Type().hasFrameHook) frameHooks.running[component.frameSlot] = place;
    if (component.Type().hasFixedFrameHook) fixedFrameHooks.running[component.fixedSlot] = place;
}

void Lifecycle::Dismiss(Component& component) {
    if (component.Type().hasFrameHook) RemoveFromList<&Component::frameSlot>(frameHooks, component);
    if (component.Type().hasFixedFrameHook)
        RemoveFromList<&Component::fixedSlot>(fixedFrameHooks, component);
}

void Lifecycle::DestroyLater(Node& node) {
    markedNodes.emplace_back(&node);
}

void Lifecycle::DestroyLater(Component& component) {
    markedComponents.emplace_back(&component);
}

void Lifecycle::FreeLater(std::unique_ptr<Object> object) {
    toFree.push_back(std::move(object));
}

void Lifecycle::DestroyMarked() {
    // `OnDestroyed` may mark further objects, which are destroyed in the same frame.
    while (!markedNodes.empty() || !markedComponents.empty()) {
        for (const auto& component : std::exchange(markedComponents, {})) {
            if (component) component->DestroyImmediate();
        }
        for (const auto& node : std::exchange(markedNodes, {})) {
            if (node) node->DestroyImmediate();
        }
    }
    while (!toFree.empty()) std::exchange(toFree, {});
}

}  // namespace ruvo::host
