#pragma once

#include "battle/rules/input/BallPoolMgr.h"
#include "host/motion/Bodies2D.h"
#include "host/motion/Collider.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// An image that moves slowly: it doesn't jump from pixel to pixel.
class GlidingImage final : public host::Image {
protected:
    Snap GetSnap() const override { return Snap::None; }
};

/// A ball that lies in the ball panel. It can glow as a hint.
class UIBattleBallCell : public host::Component {
public:
    void OnCreated() override { glow->SetActive(false); }
    void OnFrame() override;

    void InitData(const BattleBallData& ball);
    /// Gives it the ball's present colour.
    void ChangeBall(const BattleBallData& ball);
    void ActiveGlow(bool active);

    int32_t BallUID() const { return ballUid; }
    int32_t CurrentBallId() const { return currentBallId; }
    bool IsFever() const { return currentBallId == static_cast<int32_t>(Def::Command::Fever); }

    /// Lets it fall from here.
    void Drop(Vector2 position);
    void SetDiameter(float diameter);
    host::Collider2D& GetCollider() const { return *touchArea; }

private:
    void Pulse(float seconds);
    /// Gives way a little when it hits something.
    void Soften(float seconds);

    host::Part<host::Image> spr{this, ""};
    host::Part<host::Body2D> body{this, ""};
    host::Part<host::CircleCollider2D> touchArea{this, ""};
    host::Part<host::Node> glow{this, "Glow"};
    host::Part<host::Image> sprGlow{this, "Glow"};

    int32_t ballUid = 0, currentBallId = 0;
    bool glowing = false;
    /// The pulse goes from one alpha to the other and back.
    float start = 0, end = 1, time = 0;
    Vector2 place{0};
    float speed = 0;
};

}  // namespace ruvo
