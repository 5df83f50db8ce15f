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

/// False, with a log entry, when the hook has failed.
template <class Hook>
bool Guarded(const Component& component, const char* name, Hook&& hook) {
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
    if (leaving || std::exchange(creation, Creation::Done) == Creation::Done) return;
    // What is incomplete stays off.
    if (!Guarded(*this, "OnCreated", [&] { OnCreated(); })) enabled = false;
}

void Component::Refresh() {
    const bool isActive = node->IsActiveInHierarchy() && !leaving;
    const bool now = isActive && enabled && creation == Creation::Done;
    if (std::exchange(running, now) != now) {
        Service<Lifecycle>().SetRunning(*this, now);
        if (now) {
            Guarded(*this, "OnEnabled", [&] { OnEnabled(); });
        } else {
            keptWhileEnabled.clear();
            Guarded(*this, "OnDisabled", [&] { OnDisabled(); });
        }
    }
    if (node->IsActiveInHierarchy() && !leaving) {
        Service<Routines>().Begin(*this);
    } else {
        Routines::StopBegun(*this);
    }
}

void Component::RunStartHook() {
    if (!running || std::exchange(started, true)) return;
    Guarded(*this, "OnStarted", [&] { OnStarted(); });
    if (running) Service<Lifecycle>().SetRunning(*this, true);
}

void Component::Keep(Subscription subscription) {
    if (!leaving) kept.push_back(std::move(subscription));
}

void Component::KeepWhileEnabled(Subscription subscription) {
    if (running) keptWhileEnabled.push_back(std::move(subscription));
}

std::vector<const PartBase*> Component::Parts() const {
    std::vector<const PartBase*> parts;
    for (const PartBase* part = lastPart; part; part = part->before) parts.push_back(part);
    std::ranges::reverse(parts);
    return parts;
}

void Component::Destroy() {
    Service<Lifecycle>().DestroyLater(*this);
}

void Component::DestroyImmediate() {
    if (leaving) return;
    End();
    auto& siblings = node->components;
    const auto place = std::find_if(siblings.begin(), siblings.end(),
                                    [&](const auto& other) { return other.get() == this; });
    Service<Lifecycle>().Bury(std::move(*place));
    siblings.erase(place);
}

void Component::End() {
    if (std::exchange(leaving, true)) return;
    Refresh();
    StopRoutines();
    if (creation == Creation::Done) Guarded(*this, "OnDestroyed", [&] { OnDestroyed(); });
    kept.clear();
    Service<Lifecycle>().Dismiss(*this);
    EndLife();
}

}  // namespace ruvo::host
