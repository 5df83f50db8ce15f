#pragma once

#include <array>
#include <functional>
#include <span>
#include <vector>

#include "host/motion/Physics.h"
#include "ui/touch/RaycastCamera.h"

namespace ruvo {

enum class TouchHandledState : int32_t {
    /// The touch goes on to the next collider.
    NonBlocked = 0,
    /// It ends here unused.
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

/// The colliders of one kind that touches are offered to.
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

/// Offers touches to colliders in the world: first to those in space, then to flat ones. Of each
/// kind the first that does not let the touch through ends its way.
class RaycastColliderCamera : public RaycastCamera {
public:
    /// For as long as the owner and the collider live. An empty hit callback lets touches through.
    /// The drag callback hears a touch that begins on the collider, wherever it goes, to its end;
    /// an empty one keeps what the same owner gave for the collider before.
    void RegisterTarget(host::Component& owner, host::Collider& collider,
                        HitCallbackHandler hitCallback, DragCallbackHandler dragCallback = {},
                        int32_t priority = 0);
    void RegisterTarget(host::Component& owner, host::Collider2D& collider,
                        HitCallbackHandler2D hitCallback, DragCallbackHandler dragCallback = {},
                        int32_t priority = 0);
    /// Drags that have begun go on. False when it was not there.
    bool UnregisterTarget(const host::Component& collider);
    void ClearTargets();
    std::vector<host::Component*> Targets() const;

    /// Higher priorities first, then nearer ones; otherwise only the distance counts.
    bool EnablePriority() const { return enablePriority; }
    void SetEnablePriority(bool value) { enablePriority = value; }
    /// What became of the last touch.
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
    void Offer(detail::TouchTargets<Hit>& known, std::span<Hit> found, int32_t touchId,
               TouchState state);
    template <class Hit>
    TouchHandledState Tell(detail::TouchTargets<Hit>& known, const Hit& hit, int32_t touchId,
                           TouchState state);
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
