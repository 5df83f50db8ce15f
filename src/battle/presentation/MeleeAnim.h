#pragma once

#include "battle/presentation/BaseAttackAnimHandler.h"
#include "battle/presentation/MovementCurve.h"
#include "host/time/Tween.h"

namespace ruvo {

/// Base class for attack animations in which the creature moves to its target, then jumps back.
class MeleeAnimTypeMid : public BaseAttackAnimHandler {
public:
    void OnReceiveAnimEvent(const std::string& eventName) override;
    void Stop() override;
    void Play() override;
    std::optional<Vector3> StrikePosition() const override;

protected:
    /// Resets `isArriveTarget` and returns the movement curve to its pool.
    virtual void ResetApproach();
    /// Returns the position that the attacker moves to.
    virtual Vector3 CalculateTargetPos() const;
    virtual int32_t GetBackwardJumpPathID() const { return Def::BattleBackwardJumpCurveId; }
    virtual void ArrivedTarget();

    void MoveToTarget();
    void BackToOriginal();
    /// Returns the distance between the centres of the attacker and its target at contact.
    float ContactDistance() const;
    /// Returns the angle between the x axis and the line to the target, in radians.
    float AngleToTarget() const;
    /// Returns the sign of the x direction from the target's team to its opponents.
    float TargetFacingSign() const;

    bool isArriveTarget = false;

private:
    /// Returns the distance that the attacker lunges forward when it strikes.
    float LungeDistance() const;
    /// Returns true unless another attacker strikes from `position`.
    bool IsStrikePositionFree(Vector3 position) const;
    /// Replaces the movement curve with one from the current position to `destination`.
    void SelectCurve(int32_t id, Vector3 destination);
    void Move(Vector3 destination, float seconds, std::function<void()> onEnd);
    void OnBack();

    host::Ref<MovementCurve> moveCurve;
    host::TweenHandle tweener;
    Vector3 targetPos{0};
    bool isMoving = false;
};

/// Animates attacks in which the creature runs or jumps to its target and strikes it.
class MeleeAnim final : public MeleeAnimTypeMid {
public:
    void OnReceiveAnimEvent(const std::string& eventName) override;

protected:
    void OnAnimatorStateExit(Def::AnimatType animation) override;
    void OnLookAtEnd() override;
    void ArrivedTarget() override;
};

}  // namespace ruvo
