#pragma once

#include <set>

#include "host/ui/EventSystem.h"
#include "ui/touch/TouchState.h"

namespace ruvo {

/// A filter that can change, drop or count touches before another handler receives them:
///
///     EventSystemMiddleware touches{this};
///
/// Middleware can be chained. Only the root of a chain receives touches from `TouchInputReceiver`.
/// Registering any member registers the whole chain.
class TouchMiddleware : public host::Object, public ITouchHandler {
public:
    explicit TouchMiddleware(ITouchHandler* target);

    void Register();
    void Unregister();
    bool Registered() const { return Root().registered; }

    /// Returns the middleware that receives touches before this one, or null if there is none.
    TouchMiddleware* Parent() const { return parent.Get(); }
    ITouchHandler* BaseTarget() const { return target.Get(); }
    const TouchMiddleware& Root() const { return parent ? parent->Root() : *this; }
    TouchMiddleware& Root() { return parent ? parent->Root() : *this; }
    /// Sets the parent, or detaches the current one if `newParent` is null. Call `Register`
    /// afterwards.
    void Chain(TouchMiddleware* newParent);

    /// Processes a touch. If the target has been destroyed, unregisters the chain instead.
    void HandleTouch(Vector2 screenPoint, int32_t touchId, TouchState state) final;

protected:
    /// Processes a touch. The base implementation forwards it to the target.
    virtual void ProcessTouch(Vector2 screenPoint, int32_t touchId, TouchState state);

private:
    host::Ref<TouchMiddleware> parent;
    host::Ref<ITouchHandler> target;
    /// Whether the chain is registered. Only valid for the root of the chain.
    bool registered = false;
};

/// Ensures that each finger's start and end events alternate, even if other middleware drops or
/// changes events.
class TouchFixMiddleware : public TouchMiddleware {
public:
    using TouchMiddleware::TouchMiddleware;

    TouchState FixTouchState(int32_t touchId, TouchState state);

    /// Whether to drop events for fingers that aren't touching the screen.
    bool BlockNotTouchingEvents() const { return blockNotTouching; }
    void SetNonTouchEventsBlocked(bool value) { blockNotTouching = value; }

protected:
    void ProcessTouch(Vector2 screenPoint, int32_t touchId, TouchState state) override;

private:
    std::set<int32_t> activeTouchIds;
    bool blockNotTouching = false;
};

/// Forwards at most `MaxTouches` touches per frame.
class SingleTouchMiddleware : public TouchFixMiddleware {
public:
    explicit SingleTouchMiddleware(ITouchHandler* target);

    int32_t MaxTouches() const { return maxTouches; }
    void SetMaxTouches(int32_t value) { maxTouches = value; }
    void ResetTouch() { handledTouches = 0; }

protected:
    void ProcessTouch(Vector2 screenPoint, int32_t touchId, TouchState state) override;

private:
    int32_t handledTouches = 0;
    int32_t maxTouches = 1;
    Subscription preTouchSubscription;
};

/// Prevents touches on the UI from reaching the objects behind it.
class EventSystemMiddleware : public TouchFixMiddleware {
public:
    explicit EventSystemMiddleware(ITouchHandler* target, host::EventSystem* eventSystem = nullptr)
        : TouchFixMiddleware(target), eventSystem(eventSystem) {}

    /// Returns true if the finger has been over the UI at any point during the current touch.
    bool WasTouchOverUi(int32_t touchId) const { return modifiedTouches.contains(touchId); }

    bool BlockingCheck() const { return blockingCheck; }
    void SetBlockingCheckEnabled(bool value) { blockingCheck = value; }
    /// Returns the event system that detects touches on the UI. Defaults to the active event
    /// system.
    host::EventSystem& EventSystem() const;
    void SetEventSystem(host::EventSystem* value) { eventSystem = value; }

protected:
    void ProcessTouch(Vector2 screenPoint, int32_t touchId, TouchState state) override;

private:
    std::set<int32_t> modifiedTouches;
    host::Ref<host::EventSystem> eventSystem;
    bool blockingCheck = true;
};

}  // namespace ruvo
