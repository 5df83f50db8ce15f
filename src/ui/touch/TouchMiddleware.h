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

    /// Returns the middleware in front of this one, or null.
    TouchMiddleware* Parent() const { return parent.Get(); }
    ITouchHandler* BaseTarget() const { return target.Get(); }
    const TouchMiddleware& Root() const { return parent ? parent->Root() : *this; }
    TouchMiddleware& Root() { return parent ? parent->Root() : *this; }
    /// Puts another middleware in front of this one. If null, detaches the existing one.
    void Chain(TouchMiddleware* newParent);

    /// Passes a touch on, or unregisters the chain if the target has been destroyed.
    void HandleTouch(Vector2 screenPoint, int32_t touchId, TouchState state) final;

protected:
    /// Processes a touch. The base implementation passes it to the target.
    virtual void ProcessTouch(Vector2 screenPoint, int32_t touchId, TouchState state);

private:
    host::Ref<TouchMiddleware> parent;
    host::Ref<ITouchHandler> target;
    /// Only used by the root of the chain.
    bool registered = false;
};

/// Ensures that every touch has exactly one start and one end, even if other middleware dropped
/// events.
class TouchFixMiddleware : public TouchMiddleware {
public:
    using TouchMiddleware::TouchMiddleware;

    TouchState FixTouchState(int32_t touchId, TouchState state);

    /// Whether to drop events from fingers that aren't touching the screen.
    bool BlockNotTouchingEvents() const { return blockNotTouching; }
    void SetBlockNotTouchingEvents(bool value) { blockNotTouching = value; }

protected:
    void ProcessTouch(Vector2 screenPoint, int32_t touchId, TouchState state) override;

private:
    std::set<int32_t> activeTouches;
    bool blockNotTouching = false;
};

/// Only passes on the first `MaxTouches` touches of each frame.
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
    Subscription preTouch;
};

/// Prevents touches on the UI from reaching the objects behind it.
class EventSystemMiddleware : public TouchFixMiddleware {
public:
    explicit EventSystemMiddleware(ITouchHandler* target, host::EventSystem* eventSystem = nullptr)
        : TouchFixMiddleware(target), eventSystem(eventSystem) {}

    /// True if the finger has been over the UI at any time during this touch.
    bool IsTouchModified(int32_t touchId) const { return modifiedTouches.contains(touchId); }

    bool BlockingCheck() const { return blockingCheck; }
    void SetBlockingCheck(bool value) { blockingCheck = value; }
    /// Defaults to the current event system.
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
