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
    ++attackSequenceNumber;
    isSendHitCallback = false;
    originalPos = GetTransform().WorldPosition();
    originalLocalPosition = GetTransform().Position();
    originalRotation = GetTransform().Rotation();
}

void BaseAttackAnimHandlerAbstract::Stop() {
    if (!std::exchange(isPlaying, false)) return;
    GetAnimatControl().CurrentAnimator().SetParameter(Def::AnimatorAttackSpeedParam, 1);
    GetAnimatControl().PlayAnimation(AnimatType::Idle, true);
    GetTransform().SetPosition(originalLocalPosition);
    GetTransform().SetRotation(originalRotation);
    if (listener) listener->OnAttackAnimEnd();
}

void BaseAttackAnimHandlerAbstract::ReportHit() {
    if (std::exchange(isSendHitCallback, true) || !isPlaying || !listener) return;
    listener->EventAnim_OnHit();
}

bool BaseAttackAnimHandler::Reset(CharacterControl& attacker, const RuvoAnimStaticData& animData,
                                  CharacterControl& target) {
    character = &attacker;
    charAnimData = &animData;
    targetChar = &target;
    return true;
}

void BaseAttackAnimHandler::Play() {
    BaseAttackAnimHandlerAbstract::Play();
    currentAnimLoopIdx = 0;
    actionState = currentActionState::Idle;
    GetAnimatControl().CurrentAnimator().SetParameter(Def::AnimatorAttackSpeedParam,
                                                      charAnimData->animSpeed);
    const auto* const backgroundMgr = MainGameBackgroundMgr::TryGetInstance();
    if (!backgroundMgr || !backgroundMgr->GetUltraEnv()) return OnLookAtEnd();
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

void BaseAttackAnimHandler::OnReceiveAnimEvent(const std::string& eventName) {
    const bool isStart = eventName == Def::AnimatorEventKeyStartAttack;
    if (!isStart && eventName != Def::AnimatorEventKeyEndAttack) return;
    SpawnParticles(eventName);
    if (auto* const camera = CameraMotionMgr::TryGetInstance()) {
        camera->PlayShakeCam(charAnimData->GetObjectPair(eventName).shakeCamType);
    }
    PlaySound(isStart ? SkillSoundEffectType::StartAttack : SkillSoundEffectType::EndAttack);
}

void BaseAttackAnimHandler::OnAnimatorStateChange(AnimatorState state, AnimatType animation,
                                                  const host::Animator::StateEvent& stateEvent) {
    if (actionState != currentActionState::ReadyUltra) {
        return OnAttackStateChange(state, animation, stateEvent);
    }
    if (state != AnimatorState::OnStateExit || animation != AnimatType::Ready) return;
    actionState = currentActionState::Idle;
    OnLookAtEnd();
}

void BaseAttackAnimHandler::OnAttackStateChange(AnimatorState state, AnimatType animation,
                                                const host::Animator::StateEvent& stateEvent) {
    // Ignores loops if the event belongs to the previous attack, or if the animation has ended
    // early.
    const bool hasEnded = state == AnimatorState::OnStateExit && !stateEvent.isRestart;
    const bool hasLoop = actionState != currentActionState::Idle && !hasEnded &&
                         currentAnimLoopIdx < charAnimData->loopData.size();
    if (animation == charAnimData->charAnim && hasLoop) {
        ReplaySkillAnimation(state, stateEvent);
    } else if (state == AnimatorState::OnStateUpdate) {
        OnAnimatorStateUpdate(animation);
    } else if (state == AnimatorState::OnStateExit) {
        OnAnimatorStateExit(animation);
    }
}

void BaseAttackAnimHandler::ReplaySkillAnimation(AnimatorState state,
                                                 const host::Animator::StateEvent& stateEvent) {
    const AnimLoopData& loop = charAnimData->loopData[currentAnimLoopIdx];
    if (state == AnimatorState::OnStateExit) {
        ++currentAnimLoopIdx;
    } else if (state == AnimatorState::OnStateUpdate && stateEvent.normalizedTime >= loop.endLoop) {
        SeekAttackAnimation(loop.startLoop);
    }
}

void BaseAttackAnimHandler::SeekAttackAnimation(float normalizedTime) const {
    const auto kind = static_cast<std::size_t>(charAnimData->charAnim);
    if (kind == 0 || kind >= Def::AttackAnimationName.size()) return;
    GetAnimatControl().AnimationFrameJumping(Def::AttackAnimationName[kind], normalizedTime);
}

void BaseAttackAnimHandler::LaunchHitEffect(std::function<void()> onHit) {
    if (!targetChar) return onHit();
    BattleSkillEffectMgr::Instance().ReceiveAttackAnimEvent(
        *charAnimData, *character, *targetChar,
        [self = host::Ref(this), number = attackSequenceNumber, onHit = std::move(onHit)] {
            if (self && self->IsPlaying() && self->attackSequenceNumber == number) onHit();
        });
}

void BaseAttackAnimHandler::StopFramingAttacker() const {
    if (auto* const camera = CameraMotionMgr::TryGetInstance())
        camera->StopFramingAttacker(*character);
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
