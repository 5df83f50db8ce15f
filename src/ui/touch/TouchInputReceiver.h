#pragma once

#include <vector>

#include "core/SingletonBehaviour.h"
#include "ui/touch/TouchState.h"

namespace ruvo {

/// Dispatches touches to the registered handlers. On devices without a touchscreen, the mouse
/// emulates touches.
class TouchInputReceiver : public SingletonBehaviour<TouchInputReceiver> {
public:
    /// The off-screen position reported for cancelled or blocked touches, so that they don't hit
    /// anything.
    static constexpr Vector2 offScreenPosition{0, -1e5f};

    /// Registers a handler. It receives touches until it is unregistered or destroyed.
    static void Register(ITouchHandler& handler);
    static void Unregister(ITouchHandler& handler);
    /// Returns the event that is raised once per frame before touches are dispatched.
    static Event<>& OnPreHandleTouch();

    void OnInstanceCreated() override { GetNode().PersistAcrossScenes(); }
    void OnFrame() override;

private:
    void HandleMouse();
    void DispatchTouch(Vector2 screenPoint, int32_t touchId, TouchState state);

    std::vector<host::Ref<ITouchHandler>> touchHandlers;
    bool wasMouseDown = false;
};

}  // namespace ruvo
