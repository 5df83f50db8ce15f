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

/// A piece of behaviour on a scene object.
///
/// The hooks are public, so that the host can see which of them a class has. An exception that
/// leaves a hook is logged and ends that call alone. But one from `OnCreated` also disables the
/// component, and one from `OnAdded` reaches whoever adds it.
class Component : public Object {
public:
    /// At once, before any creation hook of the tree runs and before the members are filled.
    virtual void OnAdded() {}
    /// Once, inside the call that creates, copies or attaches the component, also when inactive.
    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    /// Once, before the first frame hook.
    virtual void OnStarted() {}
    virtual void OnFrame() {}
    virtual void OnFixedFrame() {}
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}
    /// The program goes to the background or comes back. Only active objects hear of it.
    virtual void OnPaused(bool) {}
    /// The program ends. Only active objects hear of it, but all are still there.
    virtual void OnQuit() {}
    /// A call by name, from an animation clip or the platform.
    virtual void OnMessage(std::string_view, const std::any&) {}

    Node& GetNode() const { return *node; }
    const ComponentType& Type() const { return *type; }

    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool value);
    /// Enabled, on an object that is active in the hierarchy.
    bool IsRunning() const { return running; }
    /// Whether its start hook has had its turn.
    bool HasStarted() const { return started; }

    /// Runs a routine that ends with this component, and when its object becomes inactive. On an
    /// inactive object it begins once that is active.
    RoutineHandle Start(Routine routine);
    void StopRoutines();

    /// Calls `action` at every event, for as long as this component lives.
    template <class... Args>
    void Listen(Event<Args...>& event, std::type_identity_t<std::function<void(Args...)>> action) {
        Keep(event.Subscribe(std::move(action)));
    }
    /// Calls `action` at every event until this component is disabled. Belongs into `OnEnabled`.
    template <class... Args>
    void ListenWhileEnabled(Event<Args...>& event,
                            std::type_identity_t<std::function<void(Args...)>> action) {
        KeepWhileEnabled(event.Subscribe(std::move(action)));
    }
    /// No longer hears this event.
    template <class... Args>
    void StopListening(const Event<Args...>& event) {
        std::erase_if(kept, [&](const Subscription& one) { return event.Contains(one); });
    }
    /// Ends a subscription together with this component.
    void Keep(Subscription subscription);
    /// Ends a subscription when this component is disabled. Belongs into `OnEnabled`.
    void KeepWhileEnabled(Subscription subscription);

    /// The parts that its class names, whether found yet or not.
    std::vector<const PartBase*> Parts() const;

    /// At the end of the frame.
    void Destroy();
    /// Now, also from inside the component's own creation hook. Its memory stays until the frame
    /// ends.
    void DestroyImmediate();

private:
    friend class Node;
    friend class Lifecycle;
    friend class Routines;
    friend class PartBase;
    friend struct detail::RoutineTask;

    enum class Creation { Pending, Done };

    void RunCreationHook();
    /// Lets the component run or rest, as its own flag and its object's say.
    void Refresh();
    void RunStartHook();
    void End();

    Node* node = nullptr;
    const ComponentType* type = nullptr;
    std::vector<std::shared_ptr<detail::RoutineTask>> routines;
    std::vector<Subscription> kept, keptWhileEnabled;
    const PartBase* lastPart = nullptr;
    uint32_t frameSlot = 0;
    uint32_t fixedSlot = 0;
    Creation creation = Creation::Pending;
    bool enabled = true;
    bool running = false;
    bool started = false;
    bool leaving = false;
};

}  // namespace ruvo::host
