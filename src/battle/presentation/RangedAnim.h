#pragma once

#include "battle/presentation/BaseAttackAnimHandler.h"

namespace ruvo {

/// Animates attacks in which the creature shoots from where it stands.
class RangedAnim final : public BaseAttackAnimHandler {
public:
    void OnReceiveAnimEvent(const std::string& eventName) override;
    void Stop() override;
    void Play() override;

protected:
    void OnAnimatorStateExit(Def::AnimatType animation) override;
    void OnAnimatorStateUpdate(Def::AnimatType animation) override;
    void OnLookAtEnd() override { PlayAnimation(charAnimData->charAnim); }

private:
    /// The attack ends when the animation has raised its `EndAttack` event (`canStop`) and the hit
    /// has landed (`effectHit`).
    bool canStop = false, effectHit = false;
};

}  // namespace ruvo
