#include "host/objects/Lifecycle.h"

#include <utility>

#include "base/Log.h"
#include "host/objects/Node.h"

namespace ruvo::host {

template <auto Slot>
void Lifecycle::AddToList(HookList& list, Component& component) {
    component.*Slot = static_cast<uint32_t>(list.members.size());
    list.members.push_back(&component);
    list.runningMembers.push_back(nullptr);
}

template <auto Slot>
void Lifecycle::RemoveFromList(HookList& list, Component& component) {
    list.runningMembers[component.*Slot] = nullptr;
    list.members[component.*Slot] = nullptr;
    ++list.removedCount;
}

template <auto Slot, auto Hook>
void Lifecycle::Run(HookList& list) {
    if (list.removedCount > list.members.size() / 2) {
        std::size_t keptCount = 0;
        for (std::size_t i = 0; i < list.members.size(); ++i) {
            if (!list.members[i]) continue;
            list.members[i]->*Slot = static_cast<uint32_t>(keptCount);
            list.members[keptCount] = list.members[i];
            list.runningMembers[keptCount++] = list.runningMembers[i];
        }
        list.members.resize(keptCount);
        list.runningMembers.resize(keptCount);
        list.removedCount = 0;
    }
    // Components added during the loop are skipped until the next run.
    const std::size_t count = list.runningMembers.size();
    std::size_t i = 0;
    while (i < count) {
        try {
            for (; i < count; ++i) {
                if (Component* component = list.runningMembers[i]) (component->*Hook)();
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
    for (std::size_t i = 0; i < pendingStarts.size(); ++i) {
        if (Component* component = pendingStarts[i].Get()) component->RunStartHook();
    }
    pendingStarts.clear();
}

void Lifecycle::RunFrameHooks() {
    Run<&Component::frameHookIndex, &Component::OnFrame>(frameHooks);
}

void Lifecycle::RunFixedFrameHooks() {
    Run<&Component::fixedFrameHookIndex, &Component::OnFixedFrame>(fixedFrameHooks);
}

void Lifecycle::Register(Component& component) {
    if (component.Type().hasFrameHook) AddToList<&Component::frameHookIndex>(frameHooks, component);
    if (component.Type().hasFixedFrameHook)
        AddToList<&Component::fixedFrameHookIndex>(fixedFrameHooks, component);
}

void Lifecycle::SetRunning(Component& component, bool running) {
    if (running && !component.hasStarted) {
        pendingStarts.emplace_back(&component);
        return;
    }
    Component* const runningMember = running ? &component : nullptr;
    if (component.Type().hasFrameHook)
        frameHooks.runningMembers[component.frameHookIndex] = runningMember;
    if (component.Type().hasFixedFrameHook)
        fixedFrameHooks.runningMembers[component.fixedFrameHookIndex] = runningMember;
}

void Lifecycle::Dismiss(Component& component) {
    if (component.Type().hasFrameHook)
        RemoveFromList<&Component::frameHookIndex>(frameHooks, component);
    if (component.Type().hasFixedFrameHook)
        RemoveFromList<&Component::fixedFrameHookIndex>(fixedFrameHooks, component);
}

void Lifecycle::DestroyLater(Node& node) {
    nodesToDestroy.emplace_back(&node);
}

void Lifecycle::DestroyLater(Component& component) {
    componentsToDestroy.emplace_back(&component);
}

void Lifecycle::FreeLater(std::unique_ptr<Object> object) {
    destroyedObjects.push_back(std::move(object));
}

void Lifecycle::DestroyPendingObjects() {
    // `OnDestroyed` may mark further objects, which are destroyed in the same frame.
    while (!nodesToDestroy.empty() || !componentsToDestroy.empty()) {
        for (const auto& component : std::exchange(componentsToDestroy, {})) {
            if (component) component->DestroyImmediate();
        }
        for (const auto& node : std::exchange(nodesToDestroy, {})) {
            if (node) node->DestroyImmediate();
        }
    }
    while (!destroyedObjects.empty()) std::exchange(destroyedObjects, {});
}

}  // namespace ruvo::host
