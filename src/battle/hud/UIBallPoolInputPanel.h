#pragma once

#include <deque>
#include <optional>
#include <vector>

#include "battle/hud/UIBattleBallCell.h"
#include "core/NodePool.h"
#include "ui/touch/RaycastColliderCamera.h"

namespace ruvo {

/// A listener for taps on balls.
class IUiBallPoolInput {
public:
    virtual ~IUiBallPoolInput() = default;
    /// `screenPos` is the ball's centre.
    virtual void OnClickBall(int32_t uid, Vector2 screenPos) = 0;
};

/// The tray that holds the board's balls. A tap registers as soon as a finger touches a ball.
class UIBallPoolInputPanel : public host::Component {
public:
    static constexpr float SpawnCooldown = 0.3f;

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

    void SetListener(IUiBallPoolInput* value) { listener = value; }
    RaycastColliderCamera& RaycasterCamera() const { return *raycaster; }

    /// Drops balls into the tray, a few at a time. Skips balls that are already in the tray.
    void SpawnBall(const BattleBalls& balls);
    void RemoveCurrentBall(const BattleBalls& balls);
    /// Updates the colours of `balls`.
    void ChangeCurrentBall(const BattleBalls& balls);

    void ActiveFeverBall(bool active);
    /// Makes only the fever ball glow.
    void RefreshFeverBall();
    /// Makes only the balls of these colours glow. `std::nullopt` turns off all glows.
    void RefreshHint(std::optional<std::vector<int32_t>> ballIds);

    void ShowUI();
    /// Hides the tray. The balls keep their positions.
    void HideUI();

private:
    host::Routine SpawnQueuedBalls();
    void DequeueSpawnBall(int32_t spawnCount);
    UIBattleBallCell& InstantiateBall();
    void ReturnBall(const BattleBallData& ball);
    UIBattleBallCell* FindBall(int32_t uid) const;

    TouchHandledState HandleTouch(const host::RaycastHit2D& hit, TouchState state);
    /// Returns the ball nearest to a screen position, or null if there are no balls.
    UIBattleBallCell* FindNearestBall(Vector2 point) const;
    void SetActive(bool active);
    /// Aligns the raycast camera with the screen.
    void AlignCamera();

    /// Returns the diameter at which `count` balls fill the tray.
    float CalculateDiameter(std::size_t count) const;
    void SetDiameter(float value);

    host::Part<RaycastColliderCamera> raycaster{this, "RaycastCam"};
    host::Part<host::Room2D> ballContainer{this, "Container"};
    host::Part<host::Node> base{this, "base"};
    host::Ref<UIBattleBallCell> ballTemplate;

    IUiBallPoolInput* listener = nullptr;
    std::vector<UIBattleBallCell*> ballList;
    NodePool<UIBattleBallCell> ballPool;
    std::deque<BattleBallData> spawnQ;
    host::RoutineHandle spawnRoutine;
    std::optional<std::vector<int32_t>> hintBallIds;
    float diameter = 0;

public:
    static constexpr auto fields = Fields(Field("ball", &UIBallPoolInputPanel::ballTemplate));
};

}  // namespace ruvo
