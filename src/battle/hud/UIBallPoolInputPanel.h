#pragma once

#include <deque>
#include <optional>
#include <vector>

#include "battle/hud/UIBattleBallCell.h"
#include "core/Spares.h"
#include "ui/touch/RaycastColliderCamera.h"

namespace ruvo {

/// Hears which balls the player taps.
class IUiBallPoolInput {
public:
    virtual ~IUiBallPoolInput() = default;
    /// `screenPos` is the ball's middle.
    virtual void OnClickBall(int32_t uid, Vector2 screenPos) = 0;
};

/// The tray into which the balls of the board fall. A finger that comes down on one has tapped it.
class UIBallPoolInputPanel : public host::Component {
public:
    static constexpr float SpawnCooldown = 0.3f;

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

    void SetListener(IUiBallPoolInput* value) { listener = value; }
    RaycastColliderCamera& RaycasterCamera() const { return *raycaster; }

    /// Lets balls drop in, a few at a time. Those that are already here are left out, so that the
    /// whole board may be given.
    void SpawnBall(const BattleBalls& balls);
    void RemoveCurrentBall(const BattleBalls& balls);
    /// They have other colours now.
    void ChangeCurrentBall(const BattleBalls& balls);

    void ActiveFeverBall(bool active);
    /// Lets the fever ball glow and no other.
    void RefreshFeverBall();
    /// Lets the balls of these colours glow; without a list none does.
    void RefreshHint(std::optional<std::vector<int32_t>> ballIds);

    void ShowUI();
    /// The balls stay where they lie.
    void HideUI();

private:
    host::Routine Spawn();
    void DequeueSpawnBall(int32_t spawnCount);
    UIBattleBallCell& InstantiateBall();
    void ReturnBall(const BattleBallData& ball);
    UIBattleBallCell* FindBall(int32_t uid) const;

    TouchHandledState HandleTouch(const host::RaycastHit2D& hit, TouchState state);
    /// The ball whose middle is nearest to a point of the screen.
    UIBattleBallCell* NearestBall(Vector2 point) const;
    void SetActive(bool active);
    /// Lets the camera see the balls where the player does.
    void AlignCamera();

    /// What the balls measure when so many share the tray.
    float DiameterFor(std::size_t count) const;
    void SetDiameter(float value);

    host::Part<RaycastColliderCamera> raycaster{this, "RaycastCam"};
    host::Part<host::Room2D> ballContainer{this, "Container"};
    host::Part<host::Node> base{this, "base"};
    host::Ref<UIBattleBallCell> ballTemplate;

    IUiBallPoolInput* listener = nullptr;
    std::vector<UIBattleBallCell*> ballList;
    Spares<UIBattleBallCell> ballPool;
    std::deque<BattleBallData> spawnQ;
    host::RoutineHandle spawning;
    std::optional<std::vector<int32_t>> currentHintBall;
    float diameter = 0;

public:
    static constexpr auto fields = Fields(Field("ball", &UIBallPoolInputPanel::ballTemplate));
};

}  // namespace ruvo
