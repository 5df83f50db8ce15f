#pragma once

#include "battle/presentation/BaseAttackAnimHandler.h"
#include "battle/presentation/MovementCurve.h"
#include "host/time/Tween.h"

namespace ruvo {

/// The base class for attacks in which the creature moves to its target and jumps back afterwards.
class MeleeAnimTypeMid : public BaseAttackAnimHandler {
public:
    void OnReceiveAnimEvent(const std::string& msg) override;
    void Stop() override;
    void Play() override;
    std::optional<Vector3> StrikePosition() const override;

protected:
    /// Resets the approach and releases its movement curve.
    virtual void ResetApproach();
    /// Returns the destination of the approach.
    virtual Vector3 CalculateTargetPos() const;
    virtual int32_t GetBackwardJumpPathID() const { return Def::BattleBackwardJumpCurveId; }
    virtual void ArrivedTarget();

    void MoveToTarget();
    void BackToOriginal();
    /// Returns the distance at which the attacker and the target touch.
    float ContactDistance() const;
    /// Returns the angle between the x axis and the direction to the target, in radians.
    float AngleToTarget() const;
    /// Returns the direction that the target's team faces along the x axis, 1 or -1. Ignores the
    /// target's current rotation.
    float TargetFacing() const;

    bool isArriveTarget = false;

private:
    /// Returns how far the attacker lunges forward when it strikes.
    float LungeDistance() const;
    /// True if no other attacker strikes from `position`.
    bool IsStrikePositionFree(Vector3 position) const;
    /// Selects a movement curve from the current position to `end`.
    void SelectCurve(int32_t id, Vector3 end);
    void Move(Vector3 end, float seconds, std::function<void()> onEnd);
    void OnBack();

    host::Ref<MovementCurve> moveCurve;
    host::TweenHandle tweener;
    Vector3 targetPos{0};
    bool isMoving = false;
};

/// An attack in which the creature runs or jumps to its target and strikes it.
class MeleeAnim final : public MeleeAnimTypeMid {
public:
    void OnReceiveAnimEvent(const std::string& msg) override;

protected:
    void OnAnimatorStateExit(Def::AnimatType animation) override;
    void OnLookAtEnd() override;
    void ArrivedTarget() override;
};

}  // namespace ruvo
