#pragma once

#include <functional>

#include "battle/presentation/Framing.h"
#include "definitions/rows/Battles.h"
#include "host/motion/Animator.h"
#include "host/objects/Part.h"

namespace ruvo {

class BaseCameraClip;

using OnCameraAnimEnd = std::function<void(BaseCameraClip&)>;

/// The base class for battle camera clips. A clip provides the camera's position and direction, and
/// `CameraMotionMgr` applies them.
class BaseCameraClip : public host::Component {
public:
    void OnCreated() override { OnAwake(); }
    void OnFrame() override { OnUpdate(); }

    virtual void OnAwake() {}
    virtual void Clear();
    virtual void OnStop();
    virtual void Play() { isPlaying = true; }
    virtual void OnUpdate() {}
    /// Moves the position target so that everything is in view, without rotating it.
    virtual void FrameSubjects() {}

    void Stop();
    void SetEndCallback(OnCameraAnimEnd callback) { endCallback = std::move(callback); }
    virtual Def::CameraMotionType ClipType() const = 0;
    host::Node* CameraPositionTarget() const { return camPosition.Get(); }
    /// Returns null if the position target also determines the camera's rotation.
    host::Node* CameraLookAtTarget() const { return camLookAt.Get(); }
    bool IsPlaying() const { return isPlaying; }
    void SetPlaying(bool value) { isPlaying = value; }

protected:
    host::Ref<host::Node> camPosition, camLookAt;
    bool isPlaying = false;
    OnCameraAnimEnd endCallback;
};

/// The camera clip for the time between attacks. It sways slightly, and looks down from the lowest
/// angle at which the player's creatures don't hide an enemy.
class NormalCamClip final : public BaseCameraClip {
public:
    void OnAwake() override;
    void Clear() override;
    void Play() override;
    void OnUpdate() override;
    Def::CameraMotionType ClipType() const override { return Def::CameraMotionType::Normal; }
    /// Keeps additional bounds in view besides the fighters. `std::nullopt` clears them.
    void SetExtraBounds(std::optional<ObjectBounds> value) {
        extraBounds = value;
        visibilityCheck.Reset();
    }

private:
    /// Finds the lowest pitch at which no enemy's head is hidden.
    void UpdatePitch();
    /// Moves the camera towards the best angle and position. `fraction` is the interpolation
    /// factor, from 0 to 1.
    void MoveTowardsBestView(float fraction);

    float speed = 0.05f;
    float height = 0;
    /// The bounds of everything that must be in view.
    std::vector<ObjectBounds> visibleBounds;
    std::optional<ObjectBounds> extraBounds;
    RateLimiter visibilityCheck;
    /// The position target. Its pitch in the template is the maximum.
    host::Ref<host::Node> defaultPos;
    float maxPitch = 0;
    host::Quaternion originalRotation{1, 0, 0, 0};
    float direction = 1, time = 0;

public:
    static constexpr auto fields = Fields(Field("speed", &NormalCamClip::speed),
                                          Field("defaultPos", &NormalCamClip::defaultPos));
};

/// The camera clip for the fly-over at the start of a battle.
class GameStartCamClip final : public BaseCameraClip {
public:
    void OnAwake() override;
    void Clear() override;
    void Play() override;
    /// Skips the rest of the clip if the player taps the screen.
    void OnUpdate() override;
    void FrameSubjects() override;
    void OnMessage(std::string_view message, const std::any& argument) override;
    Def::CameraMotionType ClipType() const override { return Def::CameraMotionType::GameStart; }

    /// Called by the animation when the creatures on `side` should get ready.
    void OnAnimationEvent(int32_t side);

private:
    host::Ref<host::Node> defaultPos;
    host::Part<host::Animator> animator{this, ""};
    /// The side currently in view.
    Def::TeamSide side = Def::TeamSide::Enemy;
    UnobstructedView view;

public:
    static constexpr auto fields = Fields(Field("defaultPos", &GameStartCamClip::defaultPos));
};

/// The camera clip for the end of a battle. It shows the player's team or, after a victory with
/// only one or two survivors, one of them.
class GameEndCamClip final : public BaseCameraClip {
public:
    void OnAwake() override;
    void Play() override;
    /// Skips the rest of the clip if the player taps the screen.
    void OnUpdate() override;
    void FrameSubjects() override;
    void OnMessage(std::string_view message, const std::any& argument) override;
    Def::CameraMotionType ClipType() const override { return Def::CameraMotionType::GameEnd; }

private:
    host::Ref<host::Node> defaultPos;
    host::Part<host::Animator> animator{this, ""};
    /// Null if the whole team is shown.
    host::Ref<CharacterBody> survivor;
    UnobstructedView view;

public:
    static constexpr auto fields = Fields(Field("defaultPos", &GameEndCamClip::defaultPos));
};

}  // namespace ruvo
