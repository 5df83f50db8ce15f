#pragma once

#include "home/town/CameraLerp.h"
#include "host/motion/Collider.h"
#include "host/objects/Part.h"
#include "ui/touch/TouchState.h"

namespace ruvo {

/// A building in the town. Tapping it moves the camera there.
class SceneHitObject final : public host::Component, public ICameraLerpReporter {
public:
    void OnStarted() override;

    void ZoomThis();
    /// Returns the collider that receives taps.
    host::Collider& Hitbox() const { return *hitbox; }

    bool UseAim() const override { return true; }
    Vector3 Position() const override { return cameraLocator->transform.WorldPosition(); }
    host::Quaternion Rotation() const override { return {1, 0, 0, 0}; }
    Vector3 AimPoint() const override { return targetLocator->transform.WorldPosition(); }
    void OnCameraLerpEnd(const host::Transform&) override { OnSelected(*this); }

    /// Raised when the player taps the building.
    Event<> OnTapped;
    /// Raised when the camera reaches the building.
    Event<SceneHitObject&> OnSelected;

private:
    /// Handles a touch on the building. Returns false to let the touch pass through to objects
    /// behind it.
    bool OnHit(int32_t id, TouchState state);
    void OnDrag(Vector2 screenPoint, TouchState state);

    host::Part<host::Collider> hitbox{this, "Hitbox"};
    host::Part<host::Node> cameraLocator{this, "CameraLocator"};
    host::Part<host::Node> targetLocator{this, "TargetLocator"};
    /// The position where creatures gather when the player taps the building.
    host::Part<host::Node> navTarget{this, "NavTarget", host::Presence::Optional};
    float navSize = 3;

    int32_t touchId = 0;
    bool isTouching = false;
    Vector2 startTouchPoint{0};

public:
    static constexpr auto fields = Fields(Field("navSize", &SceneHitObject::navSize));
};

}  // namespace ruvo
