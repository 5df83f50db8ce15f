#pragma once

#include <array>
#include <functional>
#include <span>
#include <vector>

#include "host/motion/Physics.h"
#include "ui/touch/RaycastCamera.h"

namespace ruvo {

/// The result of a collider's touch callback.
enum class TouchHandledState : int32_t {
    /// The touch passes through to the next collider.
    NonBlocked = 0,
    /// The touch is consumed without being handled.
    Blocked = 1,
    Handled = 2,
};

template <class Hit>
using HitCallback = std::function<TouchHandledState(const Hit&, int32_t touchId, TouchState)>;
using HitCallbackHandler = HitCallback<host::RaycastHit>;
using HitCallbackHandler2D = HitCallback<host::RaycastHit2D>;
using DragCallbackHandler =
    std::function<void(Vector2 screenPoint, const Ray& ray, int32_t touchId, TouchState)>;

namespace detail {

/// The registered colliders and their callbacks. `Hit` determines whether the colliders are 3D or
/// 2D.
template <class Hit>
struct TouchTargets {
    using Collider = std::remove_cvref_t<decltype(*std::declval<Hit>().collider)>;
    struct Target {
        host::Ref<host::Component> owner;
        host::Ref<Collider> collider;
        HitCallback<Hit> hitCallback;
        DragCallbackHandler dragCallback;
        int32_t priority = 0;
    };
    struct PrioritizedHit {
        int32_t priority;
        Hit hit;
    };

    Target* Find(const host::Component* collider);
    void AddOrReplace(Target target);

    std::vector<Target> targets;
    std::array<Hit, 10> hits;
    std::vector<PrioritizedHit> sortedHits;
};

}  // namespace detail

/// Dispatches touches to the registered 3D colliders, then to the registered 2D colliders. Within
/// each group, stops at the first callback that returns `Blocked` or `Handled`.
class RaycastColliderCamera : public RaycastCamera {
public:
    /// Registers a collider. The registration ends when the collider or `owner` is destroyed.
    ///
    /// If `hitCallback` is empty, touches pass through the collider. `dragCallback` receives all
    /// events of touches that began on the collider, even after they leave it. If `owner` registers
    /// the collider again without a `dragCallback`, the previous one is kept.
    void RegisterTarget(host::Component& owner, host::Collider& collider,
                        HitCallbackHandler hitCallback, DragCallbackHandler dragCallback = {},
                        int32_t priority = 0);
    void RegisterTarget(host::Component& owner, host::Collider2D& collider,
                        HitCallbackHandler2D hitCallback, DragCallbackHandler dragCallback = {},
                        int32_t priority = 0);
    /// Unregisters a collider. Returns false if it wasn't registered. Drags in progress continue.
    bool UnregisterTarget(const host::Component& collider);
    void ClearTargets();
    std::vector<host::Component*> GetColliders() const;

    /// Whether colliders with a higher priority receive touches first. Colliders with the same
    /// priority are sorted by distance.
    bool EnablePriority() const { return enablePriority; }
    void SetPriorityEnabled(bool value) { enablePriority = value; }
    /// Returns how the last touch was handled.
    TouchHandledState TouchHandled() const { return touchHandled; }

protected:
    void HandleRay(Vector2 screenPoint, const Ray& ray, int32_t touchId, TouchState state) override;

private:
    struct Drag {
        int32_t touchId;
        host::Ref<host::Component> owner, collider;
        DragCallbackHandler callback;
    };

    template <class Hit>
    void DispatchHits(detail::TouchTargets<Hit>& targets, std::span<Hit> hits, int32_t touchId,
                      TouchState state);
    template <class Hit>
    TouchHandledState NotifyTarget(detail::TouchTargets<Hit>& targets, const Hit& hit,
                                   int32_t touchId, TouchState state);
    void InvokeDragCallbacks(Vector2 screenPoint, const Ray& ray, int32_t touchId,
                             TouchState state);

    detail::TouchTargets<host::RaycastHit> hitColliders;
    detail::TouchTargets<host::RaycastHit2D> hitColliders2d;
    std::vector<Drag> activeDragCallbacks;
    TouchHandledState touchHandled = TouchHandledState::NonBlocked;
    bool enablePriority = false;

public:
    static constexpr auto fields = Fields(
        Field("enablePriority", &RaycastColliderCamera::enablePriority), RaycastCamera::fields);
};

}  // namespace ruvo
