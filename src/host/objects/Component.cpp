#include "host/objects/Component.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Services.h"
#include "host/objects/Lifecycle.h"
#include "host/objects/Node.h"
#include "host/objects/Part.h"
#include "host/time/CoroutineScheduler.h"

namespace ruvo::host {

namespace {

/// Calls a hook. If it throws, logs the exception and returns false.
template <class Hook>
bool TryCallHook(const Component& component, const char* name, Hook&& hook) {
    try {
        hook();
        return true;
    } catch (...) {
        Log::CurrentException(component.Type().name + "::" + name + " failed on \"" +
                              component.GetNode().Name() + "\"");
        return false;
    }
}

}  // namespace

void Component::SetEnabled(bool value) {
    if (std::exchange(enabled, value) != value) Refresh();
}

CoroutineHandle Component::Start(Coroutine coroutine) {
    return Service<CoroutineScheduler>().Start(*this, std::move(coroutine));
}

void Component::StopCoroutines() {
    CoroutineScheduler::Stop(*this);
}

void Component::RunCreationHook() {
    if (isDestroyed || std::exchange(creationState, CreationState::Done) == CreationState::Done)
        return;
    // The component may be incomplete, so it stays disabled.
    if (!TryCallHook(*this, "OnCreated", [&] { OnCreated(); })) enabled = false;
}

void Component::Refresh() {
    const bool isActive = node->IsActiveInHierarchy() && !isDestroyed;
    const bool shouldRun = isActive && enabled && creationState == CreationState::Done;
    if (std::exchange(isActiveAndEnabled, shouldRun) != shouldRun) {
        Service<Lifecycle>().SetRunning(*this, shouldRun);
        if (shouldRun) {
            TryCallHook(*this, "OnEnabled", [&] { OnEnabled(); });
        } else {
            subscriptionsWhileEnabled.clear();
            TryCallHook(*this, "OnDisabled", [&] { OnDisabled(); });
        }
    }
    if (node->IsActiveInHierarchy() && !isDestroyed) {
        Service<CoroutineScheduler>().StartDeferred(*this);
    } else {
        CoroutineScheduler::StopStarted(*this);
    }
}

void Component::RunStartHook() {
    if (!isActiveAndEnabled || std::exchange(hasStarted, true)) return;
    TryCallHook(*this, "OnStarted", [&] { OnStarted(); });
    if (isActiveAndEnabled) Service<Lifecycle>().SetRunning(*this, true);
}

void Component::Keep(Subscription subscription) {
    if (!isDestroyed) subscriptions.push_back(std::move(subscription));
}

void Component::KeepWhileEnabled(Subscription subscription) {
    if (isActiveAndEnabled) subscriptionsWhileEnabled.push_back(std::move(subscription));
}

std::vector<const PartBase*> Component::Parts() const {
    std::vector<const PartBase*> parts;
    for (const PartBase* part = lastPart; part; part = part->previousPart) parts.push_back(part);
    std::ranges::reverse(parts);
    return parts;
}

void Component::Destroy() {
    Service<Lifecycle>().DestroyLater(*this);
}

void Component::DestroyImmediate() {
    if (isDestroyed) return;
    TearDown();
    auto& siblings = node->components;
    const auto position = std::find_if(siblings.begin(), siblings.end(),
                                       [&](const auto& other) { return other.get() == this; });
    Service<Lifecycle>().FreeLater(std::move(*position));
    siblings.erase(position);
}

void Component::TearDown() {
    if (std::exchange(isDestroyed, true)) return;
    Refresh();
    StopCoroutines();
    if (creationState == CreationState::Done)
        TryCallHook(*this, "OnDestroyed", [&] { OnDestroyed(); });
    subscriptions.clear();
    Service<Lifecycle>().Dismiss(*this);
    InvalidateReferences();
}

}  // namespace ruvo::host
