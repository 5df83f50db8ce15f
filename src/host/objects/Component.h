#pragma once

#include <any>
#include <functional>
#include <memory>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/Event.h"
#include "host/objects/Object.h"
#include "host/time/Coroutine.h"

namespace ruvo::host {

class Node;
class PartBase;
struct ComponentType;

/// Base class for components, which define the behaviour of scene objects.
///
/// Derived classes must override hooks such as `OnFrame` as public functions so that the engine can
/// detect them. Exceptions thrown by hooks are logged, except for those from `OnAdded`, which
/// propagate to the caller. If `OnCreated` throws, the component is disabled.
class Component : public Object {
public:
    /// Called as soon as the component is added, before its fields are set and before `OnCreated`.
    virtual void OnAdded() {}
    /// Called once when the component is added or copied, even if it is inactive.
    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    /// Called once, before the first `OnFrame`.
    virtual void OnStarted() {}
    virtual void OnFrame() {}
    virtual void OnFixedFrame() {}
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}
    /// Called on active objects when the program enters the background (true) or returns to the
    /// foreground (false).
    virtual void OnPaused(bool) {}
    /// Called on active objects when the program quits, before any object is destroyed.
    virtual void OnQuit() {}
    /// Receives messages sent with `Node::Send`, e.g. by an animation.
    virtual void OnMessage(std::string_view, const std::any&) {}

    Node& GetNode() const { return *node; }
    const ComponentType& Type() const { return *type; }

    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool value);
    /// Returns true if the component is enabled on an active object. Still false in `OnCreated`.
    bool IsRunning() const { return isActiveAndEnabled; }
    /// Returns true once `OnStarted` has been called.
    bool HasStarted() const { return hasStarted; }

    /// Starts a coroutine. If the object is inactive, the coroutine starts once it becomes active.
    /// The coroutine is stopped when the component is destroyed or the object becomes inactive.
    CoroutineHandle Start(Coroutine coroutine);
    void StopCoroutines();

    /// Subscribes to an event until this component is destroyed.
    template <class... Args>
    void Listen(Event<Args...>& event, std::type_identity_t<std::function<void(Args...)>> action) {
        Keep(event.Subscribe(std::move(action)));
    }
    /// Subscribes to an event until this component is disabled. Call this in `OnEnabled`.
    template <class... Args>
    void ListenWhileEnabled(Event<Args...>& event,
                            std::type_identity_t<std::function<void(Args...)>> action) {
        KeepWhileEnabled(event.Subscribe(std::move(action)));
    }
    /// Removes this component's subscriptions to `event`, except for those made with
    /// `ListenWhileEnabled`.
    template <class... Args>
    void StopListening(const Event<Args...>& event) {
        std::erase_if(subscriptions, [&](const Subscription& subscription) {
            return event.Contains(subscription);
        });
    }
    /// Keeps a subscription active until this component is destroyed.
    void Keep(Subscription subscription);
    /// Keeps a subscription active until this component is disabled. Call this in `OnEnabled`.
    void KeepWhileEnabled(Subscription subscription);

    /// Returns the component's `Part` members, including unresolved ones.
    std::vector<const PartBase*> Parts() const;

    /// Destroys the component at the end of the frame.
    void Destroy();
    /// Destroys the component immediately. Its memory is only freed at the end of the frame, so it
    /// is safe to call this from the component's own hooks.
    void DestroyImmediate();

private:
    friend class Node;
    friend class Lifecycle;
    friend class CoroutineScheduler;
    friend class PartBase;
    friend struct detail::CoroutineTask;

    enum class CreationState { Pending, Done };

    void RunCreationHook();
    /// Updates `isActiveAndEnabled` and calls `OnEnabled` or `OnDisabled` if it has changed.
    void Refresh();
    void RunStartHook();
    void TearDown();

    Node* node = nullptr;
    const ComponentType* type = nullptr;
    std::vector<std::shared_ptr<detail::CoroutineTask>> coroutines;
    std::vector<Subscription> subscriptions, subscriptionsWhileEnabled;
    const PartBase* lastPart = nullptr;
    uint32_t frameHookIndex = 0;
    uint32_t fixedFrameHookIndex = 0;
    CreationState creationState = CreationState::Pending;
    bool enabled = true;
    bool isActiveAndEnabled = false;
    bool hasStarted = false;
    bool isDestroyed = false;
};

}  // namespace ruvo::host
