#pragma once

#include <array>
#include <functional>
#include <span>
#include <vector>

#include "host/motion/Physics.h"
#include "ui/touch/RaycastCamera.h"

namespace ruvo {

enum class TouchHandledState : int32_t {
    /// The touch continues to the next collider.
    NonBlocked = 0,
    /// The touch ends here without being handled.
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

/// The registered 3D or 2D colliders.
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
    void Set(Target target);

    std::vector<Target> targets;
    std::array<Hit, 10> hits;
    std::vector<PrioritizedHit> queued;
};

}  // namespace detail

/// Dispatches touches to registered colliders, first in 3D, then in 2D. In each case, the first
/// collider that doesn't return `NonBlocked` stops the touch.
class RaycastColliderCamera : public RaycastCamera {
public:
    /// Registers a collider until it or `owner` is destroyed.
    ///
    /// If `hitCallback` is empty, touches pass through the collider. `dragCallback` receives a
    /// touch that began on the collider until the touch ends, wherever it moves. If `dragCallback`
    /// is empty, the one that `owner` registered before is kept.
    void RegisterTarget(host::Component& owner, host::Collider& collider,
                        HitCallbackHandler hitCallback, DragCallbackHandler dragCallback = {},
                        int32_t priority = 0);
    void RegisterTarget(host::Component& owner, host::Collider2D& collider,
                        HitCallbackHandler2D hitCallback, DragCallbackHandler dragCallback = {},
                        int32_t priority = 0);
    /// Returns false if the collider wasn't registered. Drags that have already begun continue.
    bool UnregisterTarget(const host::Component& collider);
    void ClearTargets();
    std::vector<host::Component*> Targets() const;

    /// Whether to dispatch touches by priority (highest first) and then by distance, instead of by
    /// distance alone.
    bool EnablePriority() const { return enablePriority; }
    void SetEnablePriority(bool value) { enablePriority = value; }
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
    void DispatchHits(detail::TouchTargets<Hit>& known, std::span<Hit> found, int32_t touchId,
                      TouchState state);
    template <class Hit>
    TouchHandledState NotifyTarget(detail::TouchTargets<Hit>& known, const Hit& hit,
                                   int32_t touchId, TouchState state);
    void InvokeDragCallback(Vector2 screenPoint, const Ray& ray, int32_t touchId, TouchState state);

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
