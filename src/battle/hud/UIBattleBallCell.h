#pragma once

#include "battle/rules/input/BallPoolMgr.h"
#include "host/motion/Bodies2D.h"
#include "host/motion/Collider.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// An image without pixel snapping, for smooth movement.
class GlidingImage final : public host::Image {
protected:
    PixelSnapping GetPixelSnapping() const override { return PixelSnapping::None; }
};

/// A ball in the tray.
class UIBattleBallCell : public host::Component {
public:
    void OnCreated() override { glow->SetActive(false); }
    void OnFrame() override;

    void InitData(const BattleBallData& ball);
    /// Updates the ball's colour and stops its glow.
    void ChangeBall(const BattleBallData& ball);
    void ActiveGlow(bool active);

    int32_t BallUID() const { return ballUid; }
    int32_t CurrentBallId() const { return currentBallId; }
    bool IsFever() const { return currentBallId == static_cast<int32_t>(Def::Command::Fever); }

    /// Drops the ball into the tray from `position`.
    void Drop(Vector2 position);
    void SetDiameter(float diameter);
    host::Collider2D& GetCollider() const { return *touchArea; }

private:
    void UpdateGlow(float seconds);
    /// Briefly squashes the ball after an abrupt slowdown. `seconds` is the time since the last
    /// frame.
    void SquashOnImpact(float seconds);

    host::Part<host::Image> ballImage{this, ""};
    host::Part<host::Body2D> body{this, ""};
    host::Part<host::CircleCollider2D> touchArea{this, ""};
    host::Part<host::Node> glow{this, "Glow"};
    host::Part<host::Image> sprGlow{this, "Glow"};

    int32_t ballUid = 0, currentBallId = 0;
    bool glowing = false;
    /// The state of the glow animation, which interpolates the opacity from `start` to `end`.
    /// `time` is the interpolation factor, from 0 to 1.
    float start = 0, end = 1, time = 0;
    Vector2 previousPosition{0};
    float speed = 0;
};

}  // namespace ruvo
