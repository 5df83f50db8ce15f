#include "battle/presentation/BaseAttackAnimHandler.h"

#include "battle/presentation/BattleSkillEffectMgr.h"
#include "battle/presentation/CameraMotionMgr.h"
#include "battle/presentation/MainGameBackgroundMgr.h"
#include "battle/presentation/ParticleMgr.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {

using Def::AnimatType;
using Def::SkillSoundEffectType;

void BaseAttackAnimHandlerAbstract::Play() {
    isPlaying = true;
    ++attackNumber;
    isSendHitCallback = false;
    originalPos = GetTransform().WorldPosition();
    originalPosition = GetTransform().Position();
    originalRotation = GetTransform().Rotation();
}

void BaseAttackAnimHandlerAbstract::Stop() {
    if (!std::exchange(isPlaying, false)) return;
    CharacterAnim().CurrentAnimator().SetParameter(Def::AnimatorAttackSpeedParam, 1);
    CharacterAnim().PlayAnimation(AnimatType::Idle, true);
    GetTransform().SetPosition(originalPosition);
    GetTransform().SetRotation(originalRotation);
    if (listener) listener->OnAttackAnimEnd();
}

void BaseAttackAnimHandlerAbstract::ReportHit() {
    if (std::exchange(isSendHitCallback, true) || !isPlaying || !listener) return;
    listener->EventAnim_OnHit();
}

bool BaseAttackAnimHandler::Reset(CharacterControl& attacker, const RuvoAnimStaticData& row,
                                  CharacterControl& target) {
    character = &attacker;
    charAnimData = &row;
    targetChar = &target;
    return true;
}

void BaseAttackAnimHandler::Play() {
    BaseAttackAnimHandlerAbstract::Play();
    currentAnimLoopIdx = 0;
    actionState = currentActionState::Idle;
    CharacterAnim().CurrentAnimator().SetParameter(Def::AnimatorAttackSpeedParam,
                                                   charAnimData->animSpeed);
    const auto* const worlds = MainGameBackgroundMgr::TryGetInstance();
    if (!worlds || !worlds->GetUltraEnv()) return OnLookAtEnd();
    actionState = currentActionState::ReadyUltra;
    character->OnReadyStart();
}

void BaseAttackAnimHandler::Stop() {
    actionState = currentActionState::Idle;
    BaseAttackAnimHandlerAbstract::Stop();
}

void BaseAttackAnimHandler::OnFrame() {
    if (!IsPlaying() || !targetChar) return;
    Vector3 direction =
        targetChar->GetNode().transform.WorldPosition() - GetTransform().WorldPosition();
    direction.y = 0;
    GetTransform().LookAlong(direction);
}

void BaseAttackAnimHandler::OnReceiveAnimEvent(const std::string& msg) {
    const bool isStart = msg == Def::AnimatorEventKeyStartAttack;
    if (!isStart && msg != Def::AnimatorEventKeyEndAttack) return;
    SpawnParticles(msg);
    if (auto* const camera = CameraMotionMgr::TryGetInstance()) {
        camera->PlayShakeCam(charAnimData->GetObjectPair(msg).shakeCamType);
    }
    PlaySound(isStart ? SkillSoundEffectType::StartAttack : SkillSoundEffectType::EndAttack);
}

void BaseAttackAnimHandler::OnAnimatorStateChange(AnimatorState state, AnimatType animation,
                                                  const host::Animator::StateEvent& stateInfo) {
    if (actionState != currentActionState::ReadyUltra) {
        return OnAttackStateChange(state, animation, stateInfo);
    }
    if (state != AnimatorState::OnStateExit || animation != AnimatType::Ready) return;
    actionState = currentActionState::Idle;
    OnLookAtEnd();
}

void BaseAttackAnimHandler::OnAttackStateChange(AnimatorState state, AnimatType animation,
                                                const host::Animator::StateEvent& stateInfo) {
    // Loops don't apply if the report comes from the previous attack, or if the animation has ended
    // early.
    const bool isOver = state == AnimatorState::OnStateExit && !stateInfo.isRestart;
    const bool hasWindow = actionState != currentActionState::Idle && !isOver &&
                           currentAnimLoopIdx < charAnimData->loopData.size();
    if (animation == charAnimData->charAnim && hasWindow) {
        ReplaySkillAnimation(state, stateInfo);
    } else if (state == AnimatorState::OnStateUpdate) {
        OnAnimatorStateUpdate(animation);
    } else if (state == AnimatorState::OnStateExit) {
        OnAnimatorStateExit(animation);
    }
}

void BaseAttackAnimHandler::ReplaySkillAnimation(AnimatorState state,
                                                 const host::Animator::StateEvent& stateInfo) {
    const AnimLoopData& window = charAnimData->loopData[currentAnimLoopIdx];
    if (state == AnimatorState::OnStateExit) {
        ++currentAnimLoopIdx;
    } else if (state == AnimatorState::OnStateUpdate &&
               stateInfo.normalizedTime >= window.endLoop) {
        SeekAttackAnimation(window.startLoop);
    }
}

void BaseAttackAnimHandler::SeekAttackAnimation(float normalizedTime) const {
    const auto kind = static_cast<std::size_t>(charAnimData->charAnim);
    if (kind == 0 || kind >= Def::AttackAnimationName.size()) return;
    CharacterAnim().AnimationFrameJumping(Def::AttackAnimationName[kind], normalizedTime);
}

void BaseAttackAnimHandler::LaunchHitEffect(std::function<void()> onHit) {
    if (!targetChar) return onHit();
    BattleSkillEffectMgr::Instance().ReceiveAttackAnimEvent(
        *charAnimData, *character, *targetChar,
        [self = host::Ref(this), number = attackNumber, onHit = std::move(onHit)] {
            if (self && self->IsPlaying() && self->attackNumber == number) onHit();
        });
}

void BaseAttackAnimHandler::ReleaseCamera() const {
    if (auto* const camera = CameraMotionMgr::TryGetInstance())
        camera->OnAttackerStruck(*character);
}

std::vector<ParticleHandle> BaseAttackAnimHandler::SpawnParticles(std::string_view eventKey) const {
    return ParticleMgr::Instance().PlaceSkillParticle(*character, *charAnimData, eventKey);
}

void BaseAttackAnimHandler::PlaySound(SkillSoundEffectType type) const {
    const SkillSoundEffect& sound = charAnimData->GetSkillSoundEffect(type);
    if (sound.soundID == -1) return;
    SoundManager::Instance().PlaySoundEffect(sound.soundID, sound.soundDelay);
}

}  // namespace ruvo
