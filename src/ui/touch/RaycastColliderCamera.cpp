#include "ui/touch/RaycastColliderCamera.h"

#include <algorithm>

#include "base/Services.h"
#include "core/ShortCut.h"

namespace ruvo {

namespace detail {

template <class Hit>
auto TouchTargets<Hit>::Find(const host::Component* collider) -> Target* {
    const auto found = std::ranges::find_if(
        targets, [&](const Target& target) { return target.collider.Get() == collider; });
    return found == targets.end() ? nullptr : &*found;
}

template <class Hit>
void TouchTargets<Hit>::AddOrReplace(Target target) {
    std::erase_if(targets, [](const Target& one) { return !one.collider || !one.owner; });
    if (Target* const existing = Find(target.collider.Get())) {
        if (!target.dragCallback && target.owner == existing->owner) {
            target.dragCallback = std::move(existing->dragCallback);
        }
        *existing = std::move(target);
    } else {
        targets.push_back(std::move(target));
    }
}

}  // namespace detail

void RaycastColliderCamera::RegisterTarget(host::Component& owner, host::Collider& collider,
                                           HitCallbackHandler hitCallback,
                                           DragCallbackHandler dragCallback, int32_t priority) {
    hitColliders.AddOrReplace(
        {&owner, &collider, std::move(hitCallback), std::move(dragCallback), priority});
}

void RaycastColliderCamera::RegisterTarget(host::Component& owner, host::Collider2D& collider,
                                           HitCallbackHandler2D hitCallback,
                                           DragCallbackHandler dragCallback, int32_t priority) {
    hitColliders2d.AddOrReplace(
        {&owner, &collider, std::move(hitCallback), std::move(dragCallback), priority});
}

bool RaycastColliderCamera::UnregisterTarget(const host::Component& collider) {
    const auto isMatch = [&](const auto& target) { return target.collider.Get() == &collider; };
    return std::erase_if(hitColliders.targets, isMatch) +
               std::erase_if(hitColliders2d.targets, isMatch) >
           0;
}

void RaycastColliderCamera::ClearTargets() {
    hitColliders.targets.clear();
    hitColliders2d.targets.clear();
}

std::vector<host::Component*> RaycastColliderCamera::GetColliders() const {
    std::vector<host::Component*> found;
    const auto collect = [&](const auto& target) {
        if (target.owner && target.collider) found.push_back(target.collider.Get());
    };
    std::ranges::for_each(hitColliders.targets, collect);
    std::ranges::for_each(hitColliders2d.targets, collect);
    return found;
}

void RaycastColliderCamera::HandleRay(Vector2 screenPoint, const Ray& ray, int32_t touchId,
                                      TouchState state) {
    touchHandled = TouchHandledState::NonBlocked;
    // The end of an earlier touch may have been missed while the camera was disabled.
    if (NormalState(state) == TouchState::StartTouch) {
        std::erase_if(activeDragCallbacks,
                      [&](const Drag& drag) { return drag.touchId == touchId; });
    }
    const auto& physics = Service<host::Physics>();
    if (!hitColliders.targets.empty()) {
        DispatchHits(hitColliders, physics.Raycast(ray, hitColliders.hits), touchId, state);
    }
    if (!hitColliders2d.targets.empty()) {
        DispatchHits(
            hitColliders2d,
            physics.Raycast2D(Vector2(ray.origin), Vector2(ray.direction), hitColliders2d.hits),
            touchId, state);
    }
    InvokeDragCallbacks(screenPoint, ray, touchId, state);
}

template <class Hit>
void RaycastColliderCamera::DispatchHits(detail::TouchTargets<Hit>& targets, std::span<Hit> hits,
                                         int32_t touchId, TouchState state) {
    using Queued = typename detail::TouchTargets<Hit>::PrioritizedHit;
    targets.sortedHits.clear();
    for (const Hit& hit : hits) {
        const auto* const target = targets.Find(hit.collider.Get());
        if (!target) continue;
        if (!enablePriority) {
            targets.sortedHits.push_back({0, hit});
            continue;
        }
        ShortCut::InsertInOrdered(
            targets.sortedHits, {target->priority, hit}, [](const Queued& a, const Queued& b) {
                return a.priority != b.priority ? b.priority <=> a.priority
                                                : std::weak_order(a.hit.distance, b.hit.distance);
            });
    }
    for (const Queued& queued : targets.sortedHits) {
        const TouchHandledState result = NotifyTarget(targets, queued.hit, touchId, state);
        if (result == TouchHandledState::NonBlocked) continue;
        touchHandled = result;
        return;
    }
}

template <class Hit>
TouchHandledState RaycastColliderCamera::NotifyTarget(detail::TouchTargets<Hit>& targets,
                                                      const Hit& hit, int32_t touchId,
                                                      TouchState state) {
    // An earlier callback may have unregistered this target.
    const auto* const found = targets.Find(hit.collider.Get());
    if (!found || !found->owner) return TouchHandledState::NonBlocked;
    const auto target = *found;
    if (state == TouchState::StartTouch && target.dragCallback) {
        activeDragCallbacks.push_back(
            {touchId, target.owner, target.collider, target.dragCallback});
    }
    return target.hitCallback ? target.hitCallback(hit, touchId, state)
                              : TouchHandledState::NonBlocked;
}

void RaycastColliderCamera::InvokeDragCallbacks(Vector2 screenPoint, const Ray& ray,
                                                int32_t touchId, TouchState state) {
    // Doesn't compare with `EndTouch`, because the state may include flags.
    const bool hasEnded = !IsDown(state);
    const auto isDestroyed = [](const Drag& drag) { return !drag.owner || !drag.collider; };
    std::vector<Drag> drags;
    std::ranges::copy_if(activeDragCallbacks, std::back_inserter(drags),
                         [&](const Drag& drag) { return drag.touchId == touchId; });
    std::erase_if(activeDragCallbacks, [&](const Drag& drag) {
        return isDestroyed(drag) || (hasEnded && drag.touchId == touchId);
    });
    for (const Drag& drag : drags) {
        if (!isDestroyed(drag)) drag.callback(screenPoint, ray, touchId, state);
    }
}

}  // namespace ruvo
