#include "host/objects/Component.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Services.h"
#include "host/objects/Lifecycle.h"
#include "host/objects/Node.h"
#include "host/objects/Part.h"
#include "host/time/Routines.h"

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

RoutineHandle Component::Start(Routine routine) {
    return Service<Routines>().Start(*this, std::move(routine));
}

void Component::StopRoutines() {
    Routines::Stop(*this);
}

void Component::RunCreationHook() {
    if (isDestroyed || std::exchange(creation, Creation::Done) == Creation::Done) return;
    // The component may be incomplete, so it stays disabled.
    if (!TryCallHook(*this, "OnCreated", [&] { OnCreated(); })) enabled = false;
}

void Component::Refresh() {
    const bool isActive = node->IsActiveInHierarchy() && !isDestroyed;
    const bool now = isActive && enabled && creation == Creation::Done;
    if (std::exchange(running, now) != now) {
        Service<Lifecycle>().SetRunning(*this, now);
        if (now) {
            TryCallHook(*this, "OnEnabled", [&] { OnEnabled(); });
        } else {
            subscriptionsWhileEnabled.clear();
            TryCallHook(*this, "OnDisabled", [&] { OnDisabled(); });
        }
    }
    if (node->IsActiveInHierarchy() && !isDestroyed) {
        Service<Routines>().StartPostponed(*this);
    } else {
        Routines::StopStarted(*this);
    }
}

void Component::RunStartHook() {
    if (!running || std::exchange(started, true)) return;
    TryCallHook(*this, "OnStarted", [&] { OnStarted(); });
    if (running) Service<Lifecycle>().SetRunning(*this, true);
}

void Component::Keep(Subscription subscription) {
    if (!isDestroyed) subscriptions.push_back(std::move(subscription));
}

void Component::KeepWhileEnabled(Subscription subscription) {
    if (running) subscriptionsWhileEnabled.push_back(std::move(subscription));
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
    const auto place = std::find_if(siblings.begin(), siblings.end(),
                                    [&](const auto& other) { return other.get() == this; });
    Service<Lifecycle>().FreeLater(std::move(*place));
    siblings.erase(place);
}

void Component::TearDown() {
    if (std::exchange(isDestroyed, true)) return;
    Refresh();
    StopRoutines();
    if (creation == Creation::Done) TryCallHook(*this, "OnDestroyed", [&] { OnDestroyed(); });
    subscriptions.clear();
    Service<Lifecycle>().Dismiss(*this);
    InvalidateReferences();
}

}  // namespace ruvo::host
