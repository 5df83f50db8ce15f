#pragma once

#include <vector>

#include "core/SingletonBehaviour.h"
#include "ui/touch/TouchState.h"

namespace ruvo {

/// Tells its handlers about every finger, or about the mouse where there is no touch.
class TouchInputReceiver : public SingletonBehaviour<TouchInputReceiver> {
public:
    /// Where a finger ends that is taken away, and so taps nothing.
    static constexpr Vector2 nowhere{0, -1e5f};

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

}  // namespace ruvo
