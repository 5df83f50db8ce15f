#include "battle/presentation/RangedAnim.h"

namespace ruvo {

void RangedAnim::Play() {
    if (actionState != currentActionState::Idle) return;
    canStop = effectHit = false;
    BaseAttackAnimHandler::Play();
}

void RangedAnim::Stop() {
    canStop = false;
    BaseAttackAnimHandler::Stop();
}

void RangedAnim::OnAnimatorStateExit(Def::AnimatType) {
    if (IsPlaying() && actionState == currentActionState::Idle) {
        actionState = currentActionState::Attack;
    }
}

void RangedAnim::OnAnimatorStateUpdate(Def::AnimatType) {
    if (IsPlaying() && effectHit && canStop) Stop();
}

void RangedAnim::OnReceiveAnimEvent(const std::string& eventName) {
    if (!IsPlaying()) return;
    BaseAttackAnimHandler::OnReceiveAnimEvent(eventName);
    if (actionState != currentActionState::Attack) return;
    if (eventName == Def::AnimatorEventKeyOnHit) {
        StopFramingAttacker();
        LaunchHitEffect([this] {
            effectHit = true;
            ReportHit();
        });
    } else if (eventName == Def::AnimatorEventKeyEndAttack) {
        canStop = true;
    }
}

}  // namespace ruvo
