#pragma once

#include "battle/presentation/BaseAttackAnimHandler.h"
#include "battle/presentation/MovementCurve.h"
#include "host/time/Tween.h"

namespace ruvo {

/// An attack for which the attacker leaves its place and jumps back.
class MeleeAnimTypeMid : public BaseAttackAnimHandler {
public:
    void OnReceiveAnimEvent(const std::string& msg) override;
    void Stop() override;
    void Play() override;
    std::optional<Vector3> StrikePlace() const override;

protected:
    /// Forgets the way.
    virtual void ResetWay();
    /// Where the approach ends.
    virtual Vector3 CalculateTargetPos() const;
    virtual int32_t GetBackwardJumpPathID() const { return Def::BattleBackwardJumpCurveId; }
    virtual void ArrivedTarget();

    void MoveToTarget();
    void BackToOriginal();
    /// How far from each other the two stand when they touch.
    float Touch() const;
    /// The direction to the target, from the x axis.
    float AngleToTarget() const;
    /// Where the target's side looks along x, wherever it turns itself for the moment.
    float TargetFacing() const;

    bool isArriveTarget = false;

private:
    /// How far the attacker throws itself forward when it strikes.
    float Lunge() const;
    /// Whether nobody else strikes there.
    bool IsFree(Vector3 place) const;
    /// Takes another way, from where it stands.
    void TakeWay(int32_t id, Vector3 end);
    void Move(Vector3 end, float seconds, std::function<void()> onEnd);
    void OnBack();

    host::Ref<MovementCurve> moveCurve;
    host::TweenHandle tweener;
    Vector3 targetPos{0};
    bool isMoving = false;
};

/// Runs or jumps to its target and strikes there.
class MeleeAnim final : public MeleeAnimTypeMid {
public:
    void OnReceiveAnimEvent(const std::string& msg) override;

protected:
    void OnAnimatorStateExit(Def::AnimatType animation) override;
    void OnLookAtEnd() override;
    void ArrivedTarget() override;
};

}  // namespace ruvo
