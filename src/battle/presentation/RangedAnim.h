#pragma once

#include "battle/presentation/BaseAttackAnimHandler.h"

namespace ruvo {

/// An attack in which the creature shoots without leaving its position.
class RangedAnim final : public BaseAttackAnimHandler {
public:
    void OnReceiveAnimEvent(const std::string& msg) override;
    void Stop() override;
    void Play() override;

protected:
    void OnAnimatorStateExit(Def::AnimatType animation) override;
    void OnAnimatorStateUpdate(Def::AnimatType animation) override;
    void OnLookAtEnd() override { PlayAnimation(charAnimData->charAnim); }

private:
    /// The attack ends when the animation has finished (`canStop`) and the hit has landed
    /// (`effectHit`).
    bool canStop = false, effectHit = false;
};

}  // namespace ruvo
