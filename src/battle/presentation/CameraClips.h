#pragma once

#include <functional>

#include "battle/presentation/Framing.h"
#include "definitions/rows/Battles.h"
#include "host/motion/Animator.h"
#include "host/objects/Part.h"

namespace ruvo {

class BaseCameraClip;

using OnCameraAnimEnd = std::function<void(BaseCameraClip&)>;

/// Says where the battle's camera stands and what it looks at. `CameraMotionMgr` takes it there.
class BaseCameraClip : public host::Component {
public:
    void OnCreated() override { OnAwake(); }
    void OnFrame() override { OnUpdate(); }

    virtual void OnAwake() {}
    virtual void Clear();
    virtual void OnStop();
    virtual void Play() { isPlaying = true; }
    virtual void OnUpdate() {}
    /// Puts the position's object where it shows everything, turned as it is now.
    virtual void Aim() {}

    void Stop();
    void SetEndCallback(OnCameraAnimEnd callback) { endCallback = std::move(callback); }
    virtual Def::CameraMotionType ClipType() const = 0;
    host::Node* CameraPositionTarget() const { return camPosition.Get(); }
    /// None: the camera turns as the position's object does.
    host::Node* CameraLookAtTarget() const { return camLookAt.Get(); }
    bool IsPlaying() const { return isPlaying; }
    void SetPlaying(bool value) { isPlaying = value; }

protected:
    host::Ref<host::Node> camPosition, camLookAt;
    bool isPlaying = false;
    OnCameraAnimEnd endCallback;
};

/// Sways between the attacks. It looks from as low as it can without hiding a rival behind the
/// player's own creatures.
class NormalCamClip final : public BaseCameraClip {
public:
    void OnAwake() override;
    void Clear() override;
    void Play() override;
    void OnUpdate() override;
    Def::CameraMotionType ClipType() const override { return Def::CameraMotionType::Normal; }
    /// Shows it as well as the fighters.
    void LeaveRoomFor(std::optional<Extent> value) {
        thing = value;
        glance.Reset();
    }

private:
    /// The lowest one from which no rival's head is hidden.
    void FindHeight();
    /// Turns to its best height by a share of the way, and goes where all are seen.
    void LookAtAll(float share);

    float speed = 0.05f;
    float height = 0;
    /// Who is to be seen.
    std::vector<Extent> all;
    std::optional<Extent> thing;
    Glance glance;
    /// Where the camera stands. The template has it look down as steeply as it ever may.
    host::Ref<host::Node> defaultPos;
    float highest = 0;
    host::Quaternion originalRotation{1, 0, 0, 0};
    float direction = 1, time = 0;

public:
    static constexpr auto fields = Fields(Field("speed", &NormalCamClip::speed),
                                          Field("defaultPos", &NormalCamClip::defaultPos));
};

/// Flies over the battlefield at its opening.
class GameStartCamClip final : public BaseCameraClip {
public:
    void OnAwake() override;
    void Clear() override;
    void Play() override;
    /// A tap ends it.
    void OnUpdate() override;
    void Aim() override;
    void OnMessage(std::string_view message, const std::any& argument) override;
    Def::CameraMotionType ClipType() const override { return Def::CameraMotionType::GameStart; }

    /// A side gets ready.
    void OnAnimationEvent(int32_t side);

private:
    host::Ref<host::Node> defaultPos;
    host::Part<host::Animator> animator{this, ""};
    /// Who is seen.
    Def::TeamSide side = Def::TeamSide::Enemy;
    FreeView view;

public:
    static constexpr auto fields = Fields(Field("defaultPos", &GameStartCamClip::defaultPos));
};

/// Shows the player's team, or one of them when only one or two have won.
class GameEndCamClip final : public BaseCameraClip {
public:
    void OnAwake() override;
    void Play() override;
    /// A tap ends it.
    void OnUpdate() override;
    void Aim() override;
    void OnMessage(std::string_view message, const std::any& argument) override;
    Def::CameraMotionType ClipType() const override { return Def::CameraMotionType::GameEnd; }

private:
    host::Ref<host::Node> defaultPos;
    host::Part<host::Animator> animator{this, ""};
    /// None when the whole team is seen.
    host::Ref<CharacterBody> survivor;
    FreeView view;

public:
    static constexpr auto fields = Fields(Field("defaultPos", &GameEndCamClip::defaultPos));
};

}  // namespace ruvo
