#pragma once

#include <set>

#include "host/ui/EventSystem.h"
#include "ui/touch/TouchState.h"

namespace ruvo {

/// Stands in front of another handler and changes, drops or counts its touches:
///
///     EventSystemMiddleware touches{this};
///
/// Several make a chain. Only the foremost hears the `TouchInputReceiver`; registering any one of
/// them registers the chain.
class TouchMiddleware : public host::Object, public ITouchHandler {
public:
    explicit TouchMiddleware(ITouchHandler* target);

    void Register();
    void Unregister();
    bool Registered() const { return Root().registered; }

    /// The next one to the front, or none.
    TouchMiddleware* Parent() const { return parent.Get(); }
    ITouchHandler* BaseTarget() const { return target.Get(); }
    const TouchMiddleware& Root() const { return parent ? parent->Root() : *this; }
    TouchMiddleware& Root() { return parent ? parent->Root() : *this; }
    /// Gets another one in front of it, or none.
    void Chain(TouchMiddleware* newParent);

    /// Without a target the chain leaves the receiver.
    void HandleTouch(Vector2 screenPoint, int32_t touchId, TouchState state) final;

protected:
    /// What this kind does with a touch; the base passes it on.
    virtual void Pass(Vector2 screenPoint, int32_t touchId, TouchState state);

private:
    host::Ref<TouchMiddleware> parent;
    host::Ref<ITouchHandler> target;
    /// Of the foremost one.
    bool registered = false;
};

/// Makes every touch begin and end cleanly, whatever was dropped or changed before.
class TouchFixMiddleware : public TouchMiddleware {
public:
    using TouchMiddleware::TouchMiddleware;

    TouchState FixTouchState(int32_t touchId, TouchState state);

    /// Fingers that are up are not worth telling.
    bool BlockNotTouchingEvents() const { return blockNotTouching; }
    void SetBlockNotTouchingEvents(bool value) { blockNotTouching = value; }

protected:
    void Pass(Vector2 screenPoint, int32_t touchId, TouchState state) override;

private:
    std::set<int32_t> down;
    bool blockNotTouching = false;
};

/// Lets only the first touches of each frame through.
class SingleTouchMiddleware : public TouchFixMiddleware {
public:
    explicit SingleTouchMiddleware(ITouchHandler* target);

    int32_t MaxTouches() const { return maxTouches; }
    void SetMaxTouches(int32_t value) { maxTouches = value; }
    void ResetTouch() { handledTouches = 0; }

protected:
    void Pass(Vector2 screenPoint, int32_t touchId, TouchState state) override;

private:
    int32_t handledTouches = 0;
    int32_t maxTouches = 1;
    Subscription preTouch;
};

/// A finger over the interface does not touch what lies behind it.
class EventSystemMiddleware : public TouchFixMiddleware {
public:
    explicit EventSystemMiddleware(ITouchHandler* target, host::EventSystem* eventSystem = nullptr)
        : TouchFixMiddleware(target), eventSystem(eventSystem) {}

    /// Whether the finger has been over the interface since it came down.
    bool IsTouchModified(int32_t touchId) const { return modifiedTouches.contains(touchId); }

    bool BlockingCheck() const { return blockingCheck; }
    void SetBlockingCheck(bool value) { blockingCheck = value; }
    /// The current one unless another was set.
    host::EventSystem& EventSystem() const;
    void SetEventSystem(host::EventSystem* value) { eventSystem = value; }

protected:
    void Pass(Vector2 screenPoint, int32_t touchId, TouchState state) override;

private:
    std::set<int32_t> modifiedTouches;
    host::Ref<host::EventSystem> eventSystem;
    bool blockingCheck = true;
};

}  // namespace ruvo
