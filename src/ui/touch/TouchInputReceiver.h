#pragma once

#include <vector>

#include "core/SingletonBehaviour.h"
#include "ui/touch/TouchState.h"

namespace ruvo {

/// Dispatches touches to the registered handlers. On devices without a touchscreen, the mouse acts
/// as a finger.
class TouchInputReceiver : public SingletonBehaviour<TouchInputReceiver> {
public:
    /// The position of cancelled touches, far outside the screen so that they hit nothing.
    static constexpr Vector2 offScreenPosition{0, -1e5f};

    /// Registers a handler, which is removed automatically when it is destroyed.
    static void Register(ITouchHandler& handler);
    static void Unregister(ITouchHandler& handler);
    /// Raised once per frame, before the touches of that frame.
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
