#pragma once

#include <any>
#include <functional>
#include <memory>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/Event.h"
#include "host/objects/Object.h"
#include "host/time/Routine.h"

namespace ruvo::host {

class Node;
class PartBase;
struct ComponentType;

/// The base class of all components, the building blocks of a scene object's behaviour.
///
/// Hooks such as `OnFrame` are public to let the host detect which ones a class overrides.
/// Exceptions thrown by hooks are logged. If `OnCreated` throws, the component is also disabled.
/// Only exceptions from `OnAdded` propagate to the caller that adds the component.
class Component : public Object {
public:
    /// Called as soon as the component is added, before its fields are set and before any
    /// `OnCreated` in the object tree.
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
    /// True if the component is enabled and its object is active in the hierarchy.
    bool IsRunning() const { return running; }
    /// True once `OnStarted` has been called.
    bool HasStarted() const { return started; }

    /// Starts a coroutine as soon as the object is active. The coroutine is stopped when the
    /// component is destroyed or the object becomes inactive.
    RoutineHandle Start(Routine routine);
    void StopRoutines();

    /// Subscribes to an event until this component is destroyed.
    template <class... Args>
    void Listen(Event<Args...>& event, std::type_identity_t<std::function<void(Args...)>> action) {
        Keep(event.Subscribe(std::move(action)));
    }
    /// Subscribes to an event until this component is disabled. Call it in `OnEnabled`.
    template <class... Args>
    void ListenWhileEnabled(Event<Args...>& event,
                            std::type_identity_t<std::function<void(Args...)>> action) {
        KeepWhileEnabled(event.Subscribe(std::move(action)));
    }
    /// Cancels all subscriptions to an event that were made with `Listen`.
    template <class... Args>
    void StopListening(const Event<Args...>& event) {
        std::erase_if(subscriptions, [&](const Subscription& one) { return event.Contains(one); });
    }
    /// Keeps a subscription until this component is destroyed.
    void Keep(Subscription subscription);
    /// Keeps a subscription until this component is disabled. Call it in `OnEnabled`.
    void KeepWhileEnabled(Subscription subscription);

    /// Returns all `Part` members, including those that haven't been looked up yet.
    std::vector<const PartBase*> Parts() const;

    /// Destroys the component at the end of the frame.
    void Destroy();
    /// Destroys the component immediately. Its memory is only freed at the end of the frame, so
    /// even its own hooks may call this.
    void DestroyImmediate();

private:
    friend class Node;
    friend class Lifecycle;
    friend class Routines;
    friend class PartBase;
    friend struct detail::RoutineTask;

    enum class Creation { Pending, Done };

    void RunCreationHook();
    /// Updates `running`, and calls `OnEnabled` or `OnDisabled` if it has changed.
    void Refresh();
    void RunStartHook();
    void TearDown();

    Node* node = nullptr;
    const ComponentType* type = nullptr;
    std::vector<std::shared_ptr<detail::RoutineTask>> routines;
    std::vector<Subscription> subscriptions, subscriptionsWhileEnabled;
    const PartBase* lastPart = nullptr;
    uint32_t frameSlot = 0;
    uint32_t fixedSlot = 0;
    Creation creation = Creation::Pending;
    bool enabled = true;
    bool running = false;
    bool started = false;
    bool isDestroyed = false;
};

}  // namespace ruvo::host
