#pragma once

#include <functional>

#include "battle/presentation/Framing.h"
#include "definitions/rows/Battles.h"
#include "host/motion/Animator.h"
#include "host/objects/Part.h"

namespace ruvo {

class BaseCameraClip;

using OnCameraAnimEnd = std::function<void(BaseCameraClip&)>;

/// Base class for battle camera clips, which control the camera's position and direction.
class BaseCameraClip : public host::Component {
public:
    void OnCreated() override { OnAwake(); }
    void OnFrame() override { OnUpdate(); }

    virtual void OnAwake() {}
    virtual void Clear();
    virtual void OnStop();
    virtual void Play() { isPlaying = true; }
    virtual void OnUpdate() {}
    /// Moves the camera's target position so that all subjects are in frame. Doesn't change the
    /// rotation.
    virtual void FrameSubjects() {}

    void Stop();
    void SetEndCallback(OnCameraAnimEnd callback) { endCallback = std::move(callback); }
    virtual Def::CameraMotionType ClipType() const = 0;
    host::Node* CameraPositionTarget() const { return camPosition.Get(); }
    /// Returns the node that the camera looks at, or null if the camera copies the rotation of its
    /// position target.
    host::Node* CameraLookAtTarget() const { return camLookAt.Get(); }
    bool IsPlaying() const { return isPlaying; }
    void SetPlaying(bool value) { isPlaying = value; }

protected:
    host::Ref<host::Node> camPosition, camLookAt;
    bool isPlaying = false;
    OnCameraAnimEnd endCallback;
};

/// The camera clip used between attacks. Keeps the camera as low as possible without the player's
/// creatures hiding any enemies.
class NormalCamClip final : public BaseCameraClip {
public:
    void OnAwake() override;
    void Clear() override;
    void Play() override;
    void OnUpdate() override;
    Def::CameraMotionType ClipType() const override { return Def::CameraMotionType::Normal; }
    /// Sets extra bounds to frame along with the fighters. Pass `std::nullopt` to clear them.
    void SetExtraBounds(std::optional<ObjectBounds> value) {
        extraBounds = value;
        pitchUpdateLimiter.Reset();
    }

private:
    /// Sets `height`, the target pitch, to the lowest angle at which no enemy's head is hidden.
    void UpdatePitch();
    /// Moves the camera towards the best angle and position. `fraction` is the interpolation
    /// factor, from 0 to 1.
    void MoveTowardsBestView(float fraction);

    float speed = 0.05f;
    float height = 0;
    /// The bounds of everything that must be in frame.
    std::vector<ObjectBounds> requiredBounds;
    std::optional<ObjectBounds> extraBounds;
    RateLimiter pitchUpdateLimiter;
    /// The node that determines the camera's position. Its initial pitch is the maximum pitch.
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

    /// Called by the animation clip when the creatures on `side` should play their ready animation.
    void OnAnimationEvent(int32_t side);

private:
    host::Ref<host::Node> defaultPos;
    host::Part<host::Animator> animator{this, ""};
    /// The side currently in frame.
    Def::TeamSide side = Def::TeamSide::Enemy;
    UnobstructedView view;

public:
    static constexpr auto fields = Fields(Field("defaultPos", &GameStartCamClip::defaultPos));
};

/// The camera clip for the end of a battle. Shows the player's whole team or, after a victory with
/// one or two survivors, just one of them.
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
    /// The surviving creature to show, or null to show the whole team.
    host::Ref<CharacterBody> survivor;
    UnobstructedView view;

public:
    static constexpr auto fields = Fields(Field("defaultPos", &GameEndCamClip::defaultPos));
};

}  // namespace ruvo
