#pragma once

#include "battle/presentation/BaseAttackAnimHandler.h"

namespace ruvo {

/// Shoots from its place, and waits until that has hit.
class RangedAnim final : public BaseAttackAnimHandler {
public:
    void OnReceiveAnimEvent(const std::string& msg) override;
    void Stop() override;
    void Play() override;

protected:
    void OnAnimatorStateExit(Def::AnimatType animation) override;
    void OnAnimatorStateUpdate(Def::AnimatType animation) override;
    void OnLookAtEnd() override { PlayAlone(charAnimData->charAnim); }

private:
    /// The animation has reached its end, and the hit has come back.
    bool canStop = false, effectHit = false;
};

}  // namespace ruvo
