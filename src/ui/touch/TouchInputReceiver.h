#pragma once

#include <vector>

#include "core/SingletonBehaviour.h"
#include "ui/touch/TouchState.h"

namespace ruvo {

/// Tells its handlers about every finger, or about the mouse where there is no touch.
class TouchInputReceiver : public SingletonBehaviour<TouchInputReceiver> {
public:
    /// For as long as the handler lives.
    static void Register(ITouchHandler& handler);
    static void Unregister(ITouchHandler& handler);
    /// Once a frame, before its touches.
    static Event<>& OnPreHandleTouch();

    void OnInstanceCreated() override { GetNode().SurviveSceneChanges(); }
    void OnFrame() override;

private:
    void HandleMouse();
    void Deliver(Vector2 screenPoint, int32_t touchId, TouchState state);

    std::vector<host::Ref<ITouchHandler>> touchHandlers;
    bool wasMouseDown = false;
};

/// Limits how many touches a handler acts on in a frame.
class MultiTouchHandleBlocker {
public:
    explicit MultiTouchHandleBlocker(int32_t maxHandles = 0) : maxHandles(maxHandles) {
        SetEnabled(true);
    }

    /// Counts a touch, and tells whether there was room for it.
    bool ReportHandled() { return currentHandles++ < maxHandles; }

    bool IsEnabled() const { return static_cast<bool>(preTouch); }
    /// A disabled one does not begin afresh with the next frame.
    void SetEnabled(bool value);
    int32_t MaxHandles() const { return maxHandles; }
    void SetMaxHandles(int32_t value) { maxHandles = value; }

private:
    int32_t maxHandles;
    int32_t currentHandles = 0;
    Subscription preTouch;
};

}  // namespace ruvo
