#pragma once

#include <deque>
#include <optional>
#include <vector>

#include "battle/hud/UIBattleBallCell.h"
#include "core/NodePool.h"
#include "ui/touch/RaycastColliderCamera.h"

namespace ruvo {

/// Listener interface for ball taps.
class IUiBallPoolInput {
public:
    virtual ~IUiBallPoolInput() = default;
    /// Called when the player taps a ball. `screenPos` is the screen position of the ball's centre.
    virtual void OnClickBall(int32_t ballUid, Vector2 screenPos) = 0;
};

/// The tray that holds the balls. Taps are registered on touch-down, not on release.
class UIBallPoolInputPanel : public host::Component {
public:
    static constexpr float SpawnCooldown = 0.3f;

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

    void SetListener(IUiBallPoolInput* value) { listener = value; }
    RaycastColliderCamera& RaycasterCamera() const { return *raycaster; }

    /// Drops balls into the tray, a few at a time. Balls already in the tray are ignored.
    void SpawnBall(const BattleBalls& balls);
    void RemoveCurrentBall(const BattleBalls& balls);
    /// Updates the colours of the given balls.
    void ChangeCurrentBall(const BattleBalls& balls);

    void ActiveFeverBall(bool active);
    /// Makes only the fever ball glow.
    void RefreshFeverBall();
    /// Makes only balls of the given colours glow. Pass `std::nullopt` to turn off all glows.
    void RefreshHint(std::optional<std::vector<int32_t>> ballIds);

    void ShowUI();
    /// Hides the tray without removing the balls.
    void HideUI();

private:
    host::Coroutine SpawnQueuedBalls();
    void DequeueSpawnBall(int32_t spawnCount);
    UIBattleBallCell& InstantiateBall();
    void ReturnBall(const BattleBallData& ball);
    UIBattleBallCell* FindBall(int32_t ballUid) const;

    TouchHandledState HandleTouch(const host::RaycastHit2D& hit, TouchState state);
    /// Returns the visible ball nearest to a screen position, or null if no balls are visible.
    UIBattleBallCell* FindNearestBall(Vector2 point) const;
    void SetActive(bool active);
    /// Aligns the raycast camera so that its view exactly covers the screen.
    void AlignCamera();

    /// Returns the diameter at which `count` balls fill the tray, capped at the maximum diameter.
    float CalculateDiameter(std::size_t count) const;
    void SetDiameter(float value);

    host::Part<RaycastColliderCamera> raycaster{this, "RaycastCam"};
    host::Part<host::Room2D> ballContainer{this, "Container"};
    host::Part<host::Node> trayBackground{this, "base"};
    host::Ref<UIBattleBallCell> ballTemplate;

    IUiBallPoolInput* listener = nullptr;
    std::vector<UIBattleBallCell*> ballList;
    NodePool<UIBattleBallCell> ballPool;
    std::deque<BattleBallData> spawnQ;
    host::CoroutineHandle spawnCoroutine;
    std::optional<std::vector<int32_t>> hintBallIds;
    float diameter = 0;

public:
    static constexpr auto fields = Fields(Field("ball", &UIBallPoolInputPanel::ballTemplate));
};

}  // namespace ruvo
